import 'fake-indexeddb/auto'
import { act, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { kvStore } from '#lib/kvStore.ts'
import {
  completeness,
  defineDictionary,
  type Dictionary,
  preferredLocale,
  translate,
  useLocaleStore,
} from './defineDictionary.ts'

afterEach(async () => {
  vi.unstubAllGlobals()
  await kvStore.del('zelvar-locale')
  useLocaleStore.setState({ locale: 'en' })
})

const coins: Dictionary = {
  en: { coins: '{count} coins for {name}', shelf: 'Shelf' },
  zh: { coins: '给 {name} 的 {count} 枚代币' },
  ja: { coins: '{name}に{count}枚', shelf: '' },
  ko: {},
}

test.each([
  ['the language asked for', 'zh', 'coins', { count: 3, name: 'Mira' }, '给 Mira 的 3 枚代币'],
  ['English for an empty text', 'ja', 'shelf', undefined, 'Shelf'],
  ['English for a missing text', 'ko', 'coins', { count: 0, name: 'Bo' }, '0 coins for Bo'],
  ['the key when no language has it', 'ko', 'lost.key', undefined, 'lost.key'],
  ['a placeholder without a value as written', 'en', 'coins', { count: 7 }, '7 coins for {name}'],
  [
    'no inherited field as a value',
    'en',
    'coins',
    Object.create({ name: 'ghost' }),
    '{count} coins for {name}',
  ],
  [
    'a value that looks like a placeholder as it is',
    'en',
    'coins',
    { count: '{name}', name: 'Al' },
    '{name} coins for Al',
  ],
] as const)('a text is %s', (_, locale, key, values, text) => {
  expect(translate(coins, locale, key, values)).toBe(text)
})

test('completeness counts the texts of every dictionary', () => {
  const full: Dictionary = { en: { a: 'a' }, zh: { a: '甲' }, ja: { a: 'あ' }, ko: { a: '가' } }
  expect(completeness([coins, full], 'zh')).toBeCloseTo(2 / 3)
  expect(completeness([coins, full], 'ko')).toBeCloseTo(1 / 3)
  expect(completeness([], 'ja')).toBe(1)
})

test.each([
  [['zh-TW', 'en-GB'], 'zh'],
  [['fr', 'KO-kr', 'ja'], 'ko'],
  [['fr'], 'en'],
])('a browser that prefers %s starts in %s', (languages, locale) => {
  expect(preferredLocale(languages)).toBe(locale)
})

test('a chosen language is kept, an unknown one is passed over', async () => {
  vi.stubGlobal('navigator', { languages: ['ja-JP'] })
  await useLocaleStore.getState().init()
  expect(useLocaleStore.getState().locale).toBe('ja')
  expect(await kvStore.get('zelvar-locale')).toBeUndefined()

  await useLocaleStore.getState().setLocale('zh')
  expect(document.documentElement.lang).toBe('zh-Hans')
  useLocaleStore.setState({ locale: 'en' })
  await useLocaleStore.getState().init()
  expect(useLocaleStore.getState().locale).toBe('zh')

  await kvStore.set('zelvar-locale', 'fr')
  await useLocaleStore.getState().init()
  expect(useLocaleStore.getState().locale).toBe('ja')
})

test('screens draw again when the language changes', () => {
  const { useT } = defineDictionary({
    en: { hi: 'Hello' },
    zh: { hi: '你好' },
    ja: { hi: 'こんにちは' },
    ko: { hi: '안녕하세요' },
  })
  function Greeting() {
    return <p>{useT()('hi')}</p>
  }
  const { unmount } = render(<Greeting />)
  act(() => useLocaleStore.setState({ locale: 'ko' }))
  expect(screen.getByText('안녕하세요')).toBeDefined()
  unmount()
})

/** Never called: the type checker reads it. */
export function incompleteTextsDoNotCompile() {
  const both = { a: '{n} <b>x</b>', b: 'y' } as const
  const { t } = defineDictionary({ en: both, zh: both, ja: both, ko: both })
  // @ts-expect-error a value is missing
  t('a')
  // @ts-expect-error a language is missing
  defineDictionary({ en: both, zh: both, ja: both })
  // @ts-expect-error a key is missing
  defineDictionary({ en: both, zh: both, ja: both, ko: { a: both.a } })
  // @ts-expect-error a placeholder is missing
  defineDictionary({ en: both, zh: both, ja: { a: '<b>x</b>', b: 'y' }, ko: both })
  // @ts-expect-error a span is missing
  defineDictionary({ en: both, zh: both, ja: both, ko: { a: '{n} x', b: 'y' } })
}
