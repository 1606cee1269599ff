/** The error and what caused it, outermost first. Wrapped errors may point at each other, so the walk ends somewhere. */
export function causesOf(error: unknown, levels = 8): Record<string, unknown>[] {
  const causes: Record<string, unknown>[] = []
  let level = error
  while (typeof level === 'object' && level !== null && causes.length < levels) {
    causes.push(level as Record<string, unknown>)
    level = (level as { cause?: unknown }).cause
  }
  return causes
}

/** The first line of an error's message, for a sentence that quotes it. */
export function errorFirstLine(error: unknown, longest = 160): string {
  const message = error instanceof Error ? error.message : String(error)
  return (message.split('\n')[0] ?? '').slice(0, longest)
}
