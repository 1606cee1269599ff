import { type Locale, translate, useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { templateMatcher } from '#app/i18n/templateMatcher.ts'

import { SESSION_TEXTS } from './texts.ts'

/** For what is held or stored in English: why it locked, a name that Kovra gave. Failures have codes: see `said.ts`. */
export function localizeKovraText(
  english: string,
  locale: Locale = useLocaleStore.getState().locale,
): string {
  if (locale === 'en') return english
  // Anything would be `words`, an outsider's.
  const { words: _, ...own } = SESSION_TEXTS.en
  for (const [key, template] of Object.entries(own)) {
    const match = templateMatcher(template, (slot) => (slot === 'count' ? '\\d+' : '.+?')).exec(english)
    if (!match) continue
    const slots = Object.entries(match.groups ?? {})
    const values = slots.map(
      ([slot, text]) => [slot, slot === 'words' ? text : localizeKovraText(text, locale)] as const,
    )
    return translate(SESSION_TEXTS, locale, key, Object.fromEntries(values))
  }
  return english
}
