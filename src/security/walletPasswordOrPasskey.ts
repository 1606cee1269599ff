import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'
import { passwordFromPasskey } from '#keyring/client/passkeys/passwordFromPasskey.ts'

/**
 * The wallet's password: what was typed, else what a passkey gives, after one check of the person. Nothing where the
 * wallet wasn't made from a passkey: then its owner knows the password.
 */
export async function walletPasswordOrPasskey(typed: string): Promise<string | undefined> {
  if (typed !== '') return typed
  if (!(await hasPasskeyAccount())) return undefined
  const password = await passwordFromPasskey()
  // The person has just answered for themselves: the signing confirmation doesn't ask again at once.
  markBiometricSignoff()
  return password
}
