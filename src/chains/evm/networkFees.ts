import { Eip1559FeesNotSupportedError } from 'viem'
import { estimateFeesPerGas } from 'viem/actions'

import type { EvmClient } from './evmClient.ts'

/** What a transaction offers for each unit of gas, in wei. */
export type GasPrice =
  | { readonly type: 'eip1559'; readonly maxFeePerGas: bigint; readonly maxPriorityFeePerGas: bigint }
  | { readonly type?: undefined; readonly gasPrice: bigint }

/** What the network asks at the moment. Older networks know a single price only. */
export async function networkFees(client: EvmClient): Promise<GasPrice> {
  try {
    return { type: 'eip1559', ...(await estimateFeesPerGas(client)) }
  } catch (error) {
    if (!(error instanceof Eip1559FeesNotSupportedError)) throw error
    return { gasPrice: (await estimateFeesPerGas(client, { type: 'legacy' })).gasPrice }
  }
}

/** The most that a unit of gas can cost. */
export function priceCap(price: GasPrice): bigint {
  return price.type === 'eip1559' ? price.maxFeePerGas : price.gasPrice
}
