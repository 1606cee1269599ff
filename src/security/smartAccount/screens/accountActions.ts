// What the settings can do to an account's passkeys. Loaded with the first press.

import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { createAccountPasskey } from '#security/smartAccount/ceremonies.ts'
import { encodeAddPasskey, encodeRemovePasskey } from '#security/smartAccount/core/accountAbi.ts'
import { executePasskeyCalls } from '#security/smartAccount/execute/executePasskeyCalls.ts'

export { adoptSignInPasskey } from '#security/smartAccount/adoptSignInPasskey.ts'
export { enrolPasskeyAccount } from '#security/smartAccount/enrolPasskeyAccount.ts'

/** A passkey that is enrolled already has to approve the new one. */
export async function addDevice(address: Hex, onProgress: OnProgress): Promise<Outcome> {
  const data = encodeAddPasskey(await createAccountPasskey(address, 'ZELVAR (2nd device)'))
  return executePasskeyCalls({ address, calls: [{ to: address, data }], onProgress })
}

export function revokePasskey(address: Hex, keyId: Hex, onProgress: OnProgress): Promise<Outcome> {
  return executePasskeyCalls({
    address,
    calls: [{ to: address, data: encodeRemovePasskey(keyId) }],
    onProgress,
  })
}
