/** What went wrong, as one sentence. Loaded with the first failure: most people never meet one on their way in. */
export async function errorSentence(error: unknown, fallback: string): Promise<string> {
  try {
    const { humanizeError } = await import('#app/i18n/humanizeError.ts')
    return humanizeError(error, fallback)
  } catch {
    return fallback
  }
}
