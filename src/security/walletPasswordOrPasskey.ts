import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'

import { passwordByPasskey } from './identity/passwordByPasskey.ts'

/** What was typed, else what a passkey gives. Nothing where the wallet wasn't made from one: its owner knows the password. */
export async function walletPasswordOrPasskey(typed: string): Promise<string | undefined> {
  if (typed !== '') return typed
  return (await hasPasskeyAccount()) ? passwordByPasskey() : undefined
}
