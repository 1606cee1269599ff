export interface ErrorTexts {
  readonly name: string
  /** The message of the error itself, else of the nearest cause that has one. */
  readonly first: string
  /** Every text of the error and its causes, one a line. */
  readonly all: string
}

/** Libraries wrap errors in errors; this is deep enough for all of them and ends in a circle too. */
export const MOST_CAUSES = 8

export function errorTexts(error: unknown): ErrorTexts {
  if (typeof error === 'string') return { name: '', first: error, all: error }
  const texts: string[] = []
  let first = ''
  let level = error
  for (let depth = 0; depth < MOST_CAUSES && level !== undefined && level !== null; depth += 1) {
    if (typeof level !== 'object') {
      const said = plainText(level)
      first ||= said
      texts.push(said)
      break
    }
    first ||= textAt(level, 'message') || textAt(level, 'shortMessage')
    texts.push(
      textAt(level, 'name'),
      textAt(level, 'shortMessage'),
      textAt(level, 'details'),
      textAt(level, 'reason'),
      textAt(level, 'data', 'errorName'),
      textAt(level, 'data', 'message'),
      textAt(level, 'error', 'message'),
      textAt(level, 'message'),
    )
    level = fieldOf(level, 'cause')
  }
  if (first === '' && typeof error === 'object' && error !== null) {
    first = jsonText(error)
    texts.push(first)
  }
  return { name: textAt(error, 'name'), first, all: texts.filter((text) => text !== '').join('\n') }
}

function textAt(value: unknown, ...path: readonly string[]): string {
  const found = path.reduce(fieldOf, value)
  return typeof found === 'string' ? found : ''
}

function fieldOf(value: unknown, name: string): unknown {
  if (typeof value !== 'object' || value === null) return undefined
  try {
    return (value as Record<string, unknown>)[name]
  } catch {
    // Some libraries compute a field when it is read, and fail at it.
    return undefined
  }
}

function jsonText(value: object): string {
  try {
    return JSON.stringify(value) ?? plainText(value)
  } catch {
    return plainText(value)
  }
}

function plainText(value: unknown): string {
  try {
    return String(value)
  } catch {
    return ''
  }
}
