import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'
import { passwordFromPasskey } from '#keyring/client/passkeys/passwordFromPasskey.ts'

/** What was typed, else what a passkey gives. Nothing where the wallet wasn't made from one: its owner knows the password. */
export async function walletPasswordOrPasskey(typed: string): Promise<string | undefined> {
  if (typed !== '') return typed
  if (!(await hasPasskeyAccount())) return undefined
  const password = await passwordFromPasskey()
  // The person has just answered for themselves: the signing confirmation doesn't ask again at once.
  markBiometricSignoff()
  return password
}
