/*
 * Prices a listed base token in dollars, first from an on-chain oracle, then from its order book.
 * A source that fails counts as one without a price, so the book is read only when the oracle
 * gives nothing usable.
 */
import { getBlock, readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'

import { KURU2_LIMITER_ABI, KURU2_PRICE_SOURCE_ABI as abi } from './core/kuru2Abi.ts'
import { KURU2_LIMITER, kuru2MarketForToken, type Kuru2MarketDef } from './core/kuru2Markets.ts'
import { getKuru2Market, kuruClient } from './getKuru2Market.ts'

const FRESH_SECONDS = 900n
const WIDEST_SPREAD = 0.03

/** The dollar price of a listed base token: Kuru's oracle while fresh, else the mid of a tight book. Never rejects. */
export async function kuru2PriceUsd(token: string, client = kuruClient()): Promise<number | undefined> {
  const row = kuru2MarketForToken(token)
  if (!row) return undefined
  return (
    (await oraclePrice(row, client).catch(() => undefined)) ?? midPrice(row, client).catch(() => undefined)
  )
}

async function oraclePrice({ baseToken }: Kuru2MarketDef, client: EvmClient): Promise<number | undefined> {
  const address = await readContract(client, {
    abi: KURU2_LIMITER_ABI,
    address: KURU2_LIMITER,
    functionName: 'priceSource',
    args: [baseToken],
  })
  const [price, observedAt, block] = await Promise.all([
    readContract(client, { abi, address, functionName: 'priceUsd18' }),
    readContract(client, { abi, address, functionName: 'observedAt' }),
    getBlock(client),
  ])
  // Age is measured against the block's time, not the device's clock, and at exactly 900 seconds a
  // price is stale. Cutting 12 of the 18 decimals first keeps the number small: 1.5 × 10^18
  // becomes 1,500,000, then 1.5.
  return price > 0n && block.timestamp - observedAt < FRESH_SECONDS
    ? Number(price / 10n ** 12n) / 1e6
    : undefined
}

async function midPrice(row: Kuru2MarketDef, client: EvmClient): Promise<number | undefined> {
  const { bestBid, bestAsk } = await getKuru2Market(row, client)
  const mid = (bestBid + bestAsk) / 2
  // A bid of 99 and an ask of 101 differ by 2% of the mid and give 100; 98 and 102 differ by 4%
  // and give nothing. An empty side is 0 and fails the first two tests.
  return bestBid > 0 && bestAsk > bestBid && (bestAsk - bestBid) / mid < WIDEST_SPREAD ? mid : undefined
}
