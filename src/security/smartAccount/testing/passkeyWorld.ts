import { beforeAll } from 'vitest'

import { sendCall } from '#chains/evm/sendCall.ts'
import { sponsoredWorld } from '#chains/sponsor/testing/sponsoredWorld.ts'
import { orThrow } from '#lib/outcome.ts'
import { PASSKEY_ACCOUNT_V1 } from '#security/smartAccount/passkeyDelegation.ts'

import { softPasskeys } from './softPasskeys.ts'

/** One world with both contracts and their relay for a test file, and a browser with passkeys. */
export function passkeyWorld() {
  const sponsored = sponsoredWorld('passkeyAccount')
  let passkeys: ReturnType<typeof softPasskeys>
  beforeAll(async () => {
    passkeys = softPasskeys()
    await sponsored.world().evm('monad')
  }, 60_000)
  /** Somebody who set their account up while version 1 was the only one. */
  const newV1Payer = async () => {
    const one = await sponsored.newPayer('5')
    const { account, keyring } = one.payer
    const authorizationList = (nonce: number) =>
      keyring.signAuthorization(account.id, PASSKEY_ACCOUNT_V1, 143, nonce)
    orThrow(await sendCall({ ...one.payer, call: { to: one.address, gas: 100_000n }, authorizationList }))
    return one
  }
  return { ...sponsored, newV1Payer, passkeys: () => passkeys }
}
