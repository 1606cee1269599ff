// Every text here is a stranger's. What can't be seen could hide words or turn them around.

const INVISIBLE =
  /[\u00ad\u061c\u115f\u1160\u180e\u200b-\u200f\u202a-\u202e\u2060-\u2069\u3164\ufeff\uffa0\ufff9-\ufffb\u{e0000}-\u{e007f}]|\u034f/gu

/** A post's text as it is shown: lines and tabs stay. */
export function cleanText(text: string): string {
  return (
    text
      .replace(/\r\n|[\r\v\f\u0085\u2028\u2029]/g, '\n')
      .replace(/(?![\t\n])[\p{Cc}\u{1d173}-\u{1d17a}]/gu, '')
      .replace(INVISIBLE, '')
      .replace(/(\p{M}{3})\p{M}+/gu, '$1')
      // Only from the start of a run: a post of nothing but spaces would take quadratic time.
      .replace(/(?<![ \t])[ \t]+\n/g, '\n')
      .replace(/\n{3,}/g, '\n\n')
  )
}

/** A name or a note: one line of at most `max` code points. */
export function sanitizeText(value: unknown, max: number): string {
  if (typeof value !== 'string') return ''
  const line = value
    .replace(/\p{Cc}/gu, ' ')
    .replace(INVISIBLE, ' ')
    .replace(/[<>]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return [...line].slice(0, max).join('').trim()
}
