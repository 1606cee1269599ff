// A screen keeps its texts in four languages beside itself and registers them once. A missing key, language,
// placeholder or span doesn't compile.

import { create } from 'zustand'
import { appKeys } from '#config/storageKeys/app.ts'
import { kvStore } from '#lib/kvStore.ts'

export const LOCALES = [
  { code: 'en', label: 'English', html: 'en' },
  { code: 'zh', label: '中文（简体）', html: 'zh-Hans' },
  { code: 'ja', label: '日本語', html: 'ja' },
  { code: 'ko', label: '한국어', html: 'ko' },
] as const

export type Locale = (typeof LOCALES)[number]['code']
export type Texts = Readonly<Record<string, string>>
export type Dictionary = Readonly<Record<Locale, Texts>>

/** The words in braces of a text: `'{count} of {total}'` gives `'count' | 'total'`. */
type Placeholders<Text> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? Name | Placeholders<Rest>
  : never
type Spans<Text> = Text extends `${string}</${infer Name}>${infer Rest}` ? `<${Name}>` | Spans<Rest> : never
type Marks<Text> = Placeholders<Text> | Spans<Text>

/** What a translation may be: the same keys as the English texts, each with the same placeholders and spans. */
type Faithful<English extends Texts, Translated extends Texts> = {
  readonly [Key in keyof Translated]: Key extends keyof English
    ? [Marks<English[Key]>] extends [Marks<Translated[Key]>]
      ? [Marks<Translated[Key]>] extends [Marks<English[Key]>]
        ? Translated[Key]
        : { notInEnglish: Exclude<Marks<Translated[Key]>, Marks<English[Key]>> }
      : { missing: Exclude<Marks<English[Key]>, Marks<Translated[Key]>> }
    : { notInEnglish: Key }
}

type Value = string | number | bigint
type Values<Text> = [Placeholders<Text>] extends [never]
  ? []
  : [values: Readonly<Record<Placeholders<Text>, Value>>]

/** Gives the text of a key; a text with placeholders asks for their values. */
export type Translate<English extends Texts = Texts> = <Key extends keyof English & string>(
  key: Key,
  ...values: Values<English[Key]>
) => string

const registry: Dictionary[] = []

/**
 * `t` answers in the language of the moment it is called; `useT` is for screens, which draw again when the language
 * changes.
 */
export function defineDictionary<
  const English extends Texts,
  const Chinese extends Readonly<Record<keyof English, string>>,
  const Japanese extends Readonly<Record<keyof English, string>>,
  const Korean extends Readonly<Record<keyof English, string>>,
>(texts: {
  readonly en: English
  readonly zh: Chinese & Faithful<English, Chinese>
  readonly ja: Japanese & Faithful<English, Japanese>
  readonly ko: Korean & Faithful<English, Korean>
}): { t: Translate<English>; useT: () => Translate<English> } {
  const dictionary: Dictionary = texts
  registry.push(dictionary)
  const speak =
    (locale: Locale): Translate<English> =>
    (key, ...[values]) =>
      translate(dictionary, locale, key, values)
  // One function for each language, so that a screen may name its translator as a dependency.
  const speakers = { en: speak('en'), zh: speak('zh'), ja: speak('ja'), ko: speak('ko') }
  return {
    t: (key, ...values) => speakers[useLocaleStore.getState().locale](key, ...values),
    useT: () => speakers[useLocaleStore((state) => state.locale)],
  }
}

/** A text that is missing or empty falls back to English, then to its key. */
export function translate(
  dictionary: Dictionary,
  locale: Locale,
  key: string,
  values?: Readonly<Record<string, Value>>,
) {
  const text = dictionary[locale][key] || dictionary.en[key] || key
  if (!values) return text
  return text.replace(/\{(\w+)\}/g, (mark, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : mark,
  )
}

/** False while a language lacks more than a tenth of the texts of the features loaded so far. */
export function isLocaleOffered(locale: Locale): boolean {
  return locale === 'en' || completeness(registry, locale) >= 0.9
}

export function completeness(dictionaries: readonly Dictionary[], locale: Locale): number {
  let keys = 0
  let translated = 0
  for (const dictionary of dictionaries) {
    for (const key of Object.keys(dictionary.en)) {
      keys += 1
      if (dictionary[locale][key]) translated += 1
    }
  }
  return keys === 0 ? 1 : translated / keys
}

export interface LocaleStore {
  locale: Locale
  /** Takes the language chosen earlier, else the first one the browser prefers. */
  init: () => Promise<void>
  setLocale: (locale: Locale) => Promise<void>
}

export const useLocaleStore = create<LocaleStore>()((set) => {
  const apply = (locale: Locale) => {
    const page = document.documentElement
    page.lang = LOCALES.find(({ code }) => code === locale)?.html ?? 'en'
    page.dir = 'ltr'
    set({ locale })
  }
  return {
    locale: 'en',
    init: async () => {
      const stored = await kvStore.get(appKeys.locale).catch(() => undefined)
      apply(isLocale(stored) ? stored : preferredLocale(navigator.languages ?? [navigator.language]))
    },
    setLocale: async (locale) => {
      // Where the browser refuses to store, the choice still holds for this visit.
      await kvStore.set(appKeys.locale, locale).catch(() => undefined)
      apply(locale)
    },
  }
})

export function preferredLocale(languages: readonly string[]): Locale {
  return languages.map((language) => language.slice(0, 2).toLowerCase()).find(isLocale) ?? 'en'
}

function isLocale(value: unknown): value is Locale {
  return LOCALES.some(({ code }) => code === value)
}
