// JSON whose integers may exceed 2^53, which `JSON.parse` would round.

/** A string, or a number: matching strings first keeps digits inside them from being taken for numbers. */
const TOKEN = /"(?:[^"\\]|\\.)*"|-?\d[\d.eE+-]*/g
/** The key of the one-field object that stands in for a large integer on its way through the platform's JSON. */
const MARK = '\u0000bigint'
const MARKED = /\{"\\u0000bigint":"(-?\d+)"\}/g

/** Integers that a number can't hold exactly become bigints. */
export function parseExactJson(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text)
  const marked = text.replace(TOKEN, (token) =>
    /^-?\d+$/.test(token) && !Number.isSafeInteger(Number(token)) ? JSON.stringify({ [MARK]: token }) : token,
  )
  return JSON.parse(marked, (_key, value: unknown) => {
    const digits = (value as Record<string, unknown> | null)?.[MARK]
    return typeof digits === 'string' ? BigInt(digits) : value
  })
}

/** Writes bigints as JSON numbers, with every digit. */
export function stringifyExactJson(value: unknown): string {
  const marked = JSON.stringify(value, (_key, item: unknown) =>
    typeof item === 'bigint' ? { [MARK]: String(item) } : item,
  )
  return marked.replace(MARKED, '$1')
}
