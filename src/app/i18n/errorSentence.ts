import { isUserError } from '#lib/UserError.ts'

import { commonT } from './common.ts'

/**
 * What went wrong, as one sentence; without a `fallback`, a general one when nothing better is known. Loaded with the
 * first failure: most people never meet one on their way in.
 */
export async function errorSentence(error: unknown, fallback?: string): Promise<string> {
  try {
    const { humanizeError } = await import('./humanizeError.ts')
    return humanizeError(error, fallback)
  } catch {
    return plainErrorSentence(error, fallback)
  }
}

/** For when the rules can't be loaded, or not in time. */
export function plainErrorSentence(error: unknown, fallback?: string): string {
  return isUserError(error) ? error.message : (fallback ?? commonT('common.failed'))
}
