import { asText } from '#lib/asValue.ts'

/**
 * One line of at most `most` characters, without the invisible and direction-changing ones that make a fake look like
 * USDC. Empty when nothing is left.
 */
export function cleanTokenText(value: unknown, most: number): string {
  // Cut first, so that an endless text is no more work than a long one.
  const visible = asText(value)
    .slice(0, most + 200)
    .normalize('NFC')
    .replace(/[\t-\r\p{Zl}\p{Zp}]/gu, ' ')
    .replace(/[\p{Cc}\p{Cf}\p{Cs}\p{Co}\u115f\u1160\u2800\u3164\uffa0]|\u17b4|\u17b5/gu, '')
    .replace(/(\p{M}{3})\p{M}+/gu, '$1')
    .replace(/\s+/g, ' ')
    .trim()
  return /[^\p{M}\s]/u.test(visible) ? [...visible].slice(0, most).join('').trim() : ''
}
