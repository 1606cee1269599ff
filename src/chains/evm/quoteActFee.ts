import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { AccountPayer } from './evmSigner.ts'
import type { EvmCall } from './examineCall.ts'
import { quoteCallsFee } from './quoteCallsFee.ts'

export interface Asking extends AccountPayer {
  readonly chain: ChainDescriptor
  readonly onlyAsks: (call: EvmCall) => void
}

/**
 * What the network takes for what a button does: `act` runs with steps that only tell their calls, and with keys that sign
 * nothing. Nothing where there are none, as when the account lacks the money.
 */
export async function quoteActFee(
  chain: ChainDescriptor,
  account: AccountPayer['account'],
  act: (asking: Asking) => Promise<unknown>,
): Promise<NetworkFee | undefined> {
  const calls: EvmCall[] = []
  const signEvmTransaction = () => Promise.reject(new Error('Only the fee was asked for.'))
  await act({ chain, account, keyring: { signEvmTransaction }, onlyAsks: (call) => void calls.push(call) })
  return calls.length > 0 ? quoteCallsFee(chain, account.evmAddress as Hex, calls) : undefined
}
