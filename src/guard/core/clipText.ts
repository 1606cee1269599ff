import { attempt } from '#lib/attempt.ts'

/** One short line, without control characters or ones that reorder or hide text. */
export function clipText(value: unknown, max = 80): string {
  const text = textOf(value).replace(/[\p{Cc}\p{Cf}]/gu, '')
  return text.length > max ? `${text.slice(0, max)}…` : text
}

/** A text of many lines, with a visible mark for each character that would have it drawn in another order. */
export const inReadingOrder = (text: string): string =>
  text.replace(/[\u202a-\u202e\u2066-\u2069]/g, '\ufffd')

function textOf(value: unknown): string {
  if (value === undefined || value === null) return '?'
  if (typeof value === 'string') return value
  if (typeof value === 'number' || typeof value === 'boolean' || typeof value === 'bigint')
    return String(value)
  return attempt(() => JSON.stringify(value)) ?? '?'
}
