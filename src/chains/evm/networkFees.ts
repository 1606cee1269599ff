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
const SECOND_MS = 1500

/**
 * What the network asks at the moment. A tip is paid whatever blocks ask for, and most reviews don't show it: a much dearer
 * price than another node's needs a third that says the same.
 */
export async function networkFees(client: EvmClient): Promise<FeeFields> {
  const { chain } = client
  const [, second, third] = chain.rpcUrls.default.http
  const askOther = (url: string | undefined) =>
    url === undefined
      ? undefined
      : withTimeout(
          feesOn(createClient({ chain, transport: nodesInTurn([url]) })).catch(() => undefined),
          SECOND_MS,
          undefined,
        )
  const [told, other] = await Promise.all([feesOn(client), askOther(second)])
  if (!other || !isMuchDearer(told, other)) return told
  const judge = await askOther(third)
  return judge && !isMuchDearer(told, judge) ? told : other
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
