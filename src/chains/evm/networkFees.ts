import { type Chain, type Client, type Transport, Eip1559FeesNotSupportedError, createClient } from 'viem'
import { estimateFeesPerGas, getGasPrice } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'

import { withTimeout } from '#lib/withTimeout.ts'

import { type EvmClient, evmClient, nodesInTurn } from './evmClient.ts'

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

/** Nodes name tips of their own, and cents aren't worth a question. */
const MUCH_DEARER = { times: 5n, wei: 10n ** 10n }
const OTHERS_MS = 1500

/**
 * What the network asks at the moment. A tip is paid whatever blocks ask for, and most reviews don't show it: where a node names
 * a much lower one, two have to name about as much. Each is asked by itself, or one would answer for another that is busy.
 */
export async function networkFees(client: EvmClient): Promise<FeeFields> {
  const told = await feesOn(client)
  if (tipIn(told) <= MUCH_DEARER.wei) return told
  const { chain } = client
  const asked = chain.rpcUrls.default.http.map(async (url) => {
    const fees = feesOn(createClient({ chain, transport: nodesInTurn([url]) }))
    return withTimeout(
      fees.catch(() => undefined),
      OTHERS_MS,
      undefined,
    )
  })
  const heard = (await Promise.all(asked)).filter((fees) => fees !== undefined)
  const cheaper = heard.filter((fees) => isMuchDearer(told, fees))
  return heard.length - cheaper.length < 2 ? (cheaper[0] ?? told) : told
}

export const tipIn = (fees: FeeFields) =>
  fees.type === 'eip1559' ? fees.maxPriorityFeePerGas : fees.gasPrice

const isMuchDearer = (one: FeeFields, other: FeeFields) =>
  tipIn(one) > tipIn(other) * MUCH_DEARER.times && tipIn(one) - tipIn(other) > MUCH_DEARER.wei

/** Older networks know a single price only. */
async function feesOn(client: Client<Transport, Chain>): Promise<FeeFields> {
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
