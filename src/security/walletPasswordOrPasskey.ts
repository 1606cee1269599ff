import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'

/**
 * The wallet's password: what was typed, else what the passkey gives that the wallet was made from, after one check of
 * the person. Nothing when neither is there.
 */
export async function walletPasswordOrPasskey(typed: string): Promise<string | undefined> {
  if (typed !== '') return typed
  if (!(await hasPasskeyAccount())) return undefined
  const { passkeyAccountPassword } = await import('#keyring/client/passkeys/passkeyAccount.ts')
  const password = await passkeyAccountPassword()
  // The person has just answered for themselves: the signing confirmation doesn't ask again at once.
  markBiometricSignoff()
  return password
}
