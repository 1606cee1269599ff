import { Eip1559FeesNotSupportedError } from 'viem'
import { estimateFeesPerGas, getGasPrice } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'

import { type EvmClient, evmClient } from './evmClient.ts'

interface MarketFees {
  readonly type: 'eip1559'
  readonly maxFeePerGas: bigint
  readonly maxPriorityFeePerGas: bigint
}

/** What is offered for each unit of gas, in wei. */
export type FeeFields = MarketFees | { readonly type: 'legacy'; readonly gasPrice: bigint }

/** The same inside a transaction, where the older kind goes without a name. */
export type TransactionFees = MarketFees | { readonly type?: undefined; readonly gasPrice: bigint }

export function transactionFees(fees: FeeFields): TransactionFees {
  return fees.type === 'legacy' ? { gasPrice: fees.gasPrice } : fees
}

/** The most that a unit of gas can cost. */
export function feeCap(fees: FeeFields | TransactionFees): bigint {
  return fees.type === 'eip1559' ? fees.maxFeePerGas : fees.gasPrice
}

/** What the network asks at the moment. Older networks know a single price only. */
export async function networkFees(client: EvmClient): Promise<FeeFields> {
  try {
    return { type: 'eip1559', ...(await estimateFeesPerGas(client)) }
  } catch (error) {
    if (!(error instanceof Eip1559FeesNotSupportedError)) throw error
    return { type: 'legacy', ...(await estimateFeesPerGas(client, { type: 'legacy' })) }
  }
}

/** The same for a given kind of transaction, or null when the network doesn't say. */
export async function suggestFees(
  chain: ChainDescriptor,
  type: FeeFields['type'],
): Promise<FeeFields | null> {
  try {
    const client = evmClient(chain)
    return type === 'legacy'
      ? { type, gasPrice: await getGasPrice(client) }
      : { type, ...(await estimateFeesPerGas(client)) }
  } catch {
    return null
  }
}
