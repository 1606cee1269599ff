import { humanizeError } from '#app/i18n/humanizeError.ts'
import { isVaultPasswordError } from '#security/isVaultPasswordError.ts'

import { revealT } from './texts.ts'

/** Why a secret stays hidden, in one sentence. */
export function revealFault(error: unknown): string {
  const fallback = revealT('secret.wrongPassword')
  return isVaultPasswordError(error) || !(error instanceof Error) ? fallback : humanizeError(error, fallback)
}
