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

export function isCausedBy(error: unknown, kind: new (...args: never[]) => Error): boolean {
  return causesOf(error, 5).some((cause) => cause instanceof kind)
}

export function errorFirstLine(error: unknown, longest = 160): string {
  // The toolkit's own message is the same for many reasons; the node's words are its details.
  const { details, message } = (error ?? {}) as { details?: unknown; message?: unknown }
  const said = [details, message, error].find((text) => text !== undefined && text !== '')
  return (String(said).split('\n')[0] ?? '').slice(0, longest)
}
