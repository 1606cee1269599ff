import type { EvmCall } from '#chains/evm/examineCall.ts'
import { checkRejectedCalls } from '#chains/evm/rejectedCalls.ts'
import { type Delegating, delegateForGasless, readDelegation } from '#chains/sponsor/delegation.ts'
import { sendingT } from '#chains/texts.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { isPasskeyAccount } from '#security/smartAccount/accountReads.ts'
import { PASSKEY_ACCOUNT_V2 } from '#security/smartAccount/passkeyDelegation.ts'

import { feeT as t } from './texts.ts'

/**
 * Before the relay makes a payment: throws unless every try of it that a node refused is dead. An authorisation takes the
 * transaction nonce that a relayed payment leaves, so the delegation is renewed.
 */
export async function outrunRejectedCalls(payer: Delegating, call: EvmCall): Promise<void> {
  const look = () => checkRejectedCalls(payer.chain, payer.account.evmAddress as Hex, call)
  let retry = await look()
  if (retry.is === 'contested') {
    // The network says whether it worked, not the relay.
    await renewDelegation(payer).catch(() => undefined)
    retry = await look()
  }
  if (retry.is === 'underway') throw new UserError(sendingT('earlierLanded'), { code: 'earlier-landed' })
  if (retry.is === 'contested') throw new UserError(t('gas.refusedOpen'), { code: 'earlier-open' })
}

/** Never displaces somebody else's contract. */
async function renewDelegation(payer: Delegating): Promise<void> {
  const address = payer.account.evmAddress
  if ((await readDelegation(payer.chain, address)) !== 'other') await delegateForGasless(payer)
  else if (await isPasskeyAccount(address)) await delegateForGasless(payer, PASSKEY_ACCOUNT_V2)
}
