// The Solana guard speaks English, and its sentences travel as plain text, often one inside another. This finds the
// template that a text was made from and fills that template's translation instead.

import { type Translate, useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { SLOT, templateMatcher } from '#app/i18n/templateMatcher.ts'
import { UserError, isUserError } from '#lib/UserError.ts'

import { SENTENCES } from './solana/core/sentences.ts'
import { t } from './solana/texts.ts'

const SAFETY_MAX_CHARS = 700
const MAX_DEPTH = 3
const SAFETY_DIGIT_SLOTS: ReadonlySet<string> = new Set(['n', 'count'])
/** Slots that may hold a sentence of their own. */
const SAFETY_NESTED_SLOTS: ReadonlySet<string> = new Set([
  'reason',
  'what',
  'error',
  'message',
  'why',
  'to',
  'delegate',
])

interface Patterns {
  readonly exact: ReadonlyMap<string, string>
  /** Those with the most fixed text first. */
  readonly templates: readonly { readonly key: string; readonly matcher: RegExp }[]
}

let patterns: Patterns | undefined

export function translateSafetyText(text: string): string {
  return useLocaleStore.getState().locale === 'en' ? text : translateSafetyAt(text, 0)
}

/** The same for an error of the guard. */
export function translateSafetyError(error: unknown): unknown {
  return isUserError(error)
    ? new UserError(translateSafetyText(error.message), { code: error.code, cause: error })
    : error
}

function translateSafetyAt(text: string, depth: number): string {
  const { exact, templates } = (patterns ??= buildSafetyPatterns())
  const say = t as Translate as (key: string, values?: Record<string, string>) => string
  const exactKey = exact.get(text)
  if (exactKey) return say(exactKey)
  const position = /^#\d+: /.exec(text)?.[0]
  if (position) return position + translateSafetyAt(text.slice(position.length), depth)
  if (text.length > SAFETY_MAX_CHARS) return text

  for (const { key, matcher } of templates) {
    const slots = matcher.exec(text)?.groups
    if (!slots) continue
    for (const [name, value] of Object.entries(slots))
      if (depth < MAX_DEPTH && SAFETY_NESTED_SLOTS.has(name))
        slots[name] = translateSafetyAt(value, depth + 1)
    return say(key, slots)
  }
  return text
}

function buildSafetyPatterns(): Patterns {
  const entries: [key: string, text: string][] = Object.entries(SENTENCES)
  const fixedLength = (text: string) => text.replace(SLOT, '').length
  return {
    exact: new Map(entries.filter(([, text]) => !text.includes('{')).map(([key, text]) => [text, key])),
    templates: entries
      .filter(([, text]) => text.includes('{'))
      .toSorted(([, a], [, b]) => fixedLength(b) - fixedLength(a))
      .map(([key, text]) => ({ key, matcher: templateMatcher(text, slotPattern) })),
  }
}

const slotPattern = (name: string) => (SAFETY_DIGIT_SLOTS.has(name) ? '\\d+' : '.+?')
