/**
 * What went wrong, as one sentence; without a `fallback`, a general one when nothing better is known. Loaded with the
 * first failure: most people never meet one on their way in.
 */
export async function errorSentence(error: unknown, fallback?: string): Promise<string> {
  try {
    const { humanizeError } = await import('./humanizeError.ts')
    return humanizeError(error, fallback)
  } catch {
    return fallback ?? (error instanceof Error ? error.message : String(error))
  }
}
