import { humanizeError } from '#app/i18n/humanizeError.ts'
import { isWrongPassword } from '#security/isWrongPassword.ts'

import { revealT } from './texts.ts'

/** Why a secret stays hidden, in one sentence. */
export function revealFault(error: unknown): string {
  const fallback = revealT('secret.wrongPassword')
  return isWrongPassword(error) || !(error instanceof Error) ? fallback : humanizeError(error, fallback)
}
