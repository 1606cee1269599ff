import { activeChain } from '#chains/activeChain.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { type SendCall, sendCall } from '#chains/evm/sendCall.ts'
import type { Delegating } from '#chains/sponsor/delegation.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type Call, encodeExecute } from '#security/smartAccount/core/accountAbi.ts'
import { PASSKEY_ACCOUNT_V2 } from '#security/smartAccount/passkeyDelegation.ts'

/** Nothing can be estimated against code that isn't there yet. */
const POINTING_GAS = 400_000n

type OwnAccountPayer = Omit<Delegating, 'chain'> & Pick<SendCall, 'intent' | 'onProgress'>

/** For whoever has the key elsewhere: the wallet's key ring refuses such calls. `point` puts the account on version 2 first. */
export function executeOnOwnAccount(
  payer: OwnAccountPayer,
  calls: readonly Call[],
  point: boolean,
): Promise<EvmOutcome> {
  const { account, keyring } = payer
  const request = { ...payer, chain: activeChain('monad') }
  const call = { to: account.evmAddress as Hex, data: encodeExecute(calls) }
  if (!point) return sendCall({ ...request, call })
  return sendCall({
    ...request,
    call: { ...call, gas: POINTING_GAS },
    authorizationList: (nonce) =>
      keyring.signAuthorization(account.id, PASSKEY_ACCOUNT_V2, MONAD_CHAIN_ID, nonce),
  })
}
