import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import {
  estimatePqSendCost,
  maxPqSendableNative,
  maxPqSwappableNative,
  pqDepositReserve,
  type PqSendCost,
} from '#pq/core/pqGas.ts'

import type { PqAccountState } from './loadPqAccount.ts'

export interface PqFees extends PqSendCost {
  /** The most of the network's own coin that a payment can move. */
  readonly sendable: bigint
  readonly swappable: bigint
  /** What stays with the entry point. Only a larger deposit can be moved. */
  readonly kept: bigint
}

/** What a payment from the account costs at the network's present fee, and what that leaves. */
export async function readPqFees(state: PqAccountState): Promise<PqFees> {
  const maxFee = await readMaxFee(state.net)
  return {
    ...estimatePqSendCost(state.deployed, maxFee, state.net),
    sendable: maxPqSendableNative(state, maxFee, state.net),
    kept: pqDepositReserve(maxFee, state.net),
    swappable: maxPqSwappableNative(state, maxFee, state.net),
  }
}

export async function readMaxFee(net: PqNetwork): Promise<bigint> {
  return feeCap(await networkFees(evmClient(activeChain(net))))
}
