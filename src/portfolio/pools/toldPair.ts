/*
 * Turns a row into the shape that the judgement of pairs takes, without asking anyone. What a row
 * doesn't know is filled with null or empty values instead of estimates.
 */
import type { ToldPair } from '#portfolio/core/marketPair.ts'
import { launchpadFor } from '#portfolio/launchpads/core/launchpadFor.ts'
import { DEXSCREENER_SLUGS } from '#portfolio/market/serviceNetworks.ts'

import type { PoolRow } from './core/poolResources.ts'

/** Nothing where the service doesn't say what is paid with. */
export function toldPair({ quote, ...row }: PoolRow): ToldPair | undefined {
  if (!quote) return undefined
  // A price of 0 means unknown in a row and becomes null. `priceNative` is counted in the quote
  // token: $6 against a quote of $3,000 gives 0.002, and without a quote price it is null.
  const { chainId, priceUsd } = row
  return {
    ...row,
    chainId: DEXSCREENER_SLUGS[chainId] ?? chainId,
    dexId: row.dex,
    pairAddress: row.poolAddress,
    baseToken: { address: row.tokenAddress, symbol: row.symbol, name: '' },
    quoteToken: { address: quote.address, symbol: '', name: '' },
    priceUsd: priceUsd || null,
    priceNative: quote.priceUsd ? priceUsd / quote.priceUsd : null,
    // What a curve holds isn't the depth of a pool.
    liquidityUsd: launchpadFor(row.dex)?.kind === 'curve' ? null : row.liquidityUsd,
    reserves: { base: null, quote: null },
    priceChange: { m5: row.change5m, h1: row.change1h, h6: null, h24: row.change24h },
    createdAtMs: null,
    imageUrl: '',
    socials: [],
    websites: 0,
  }
}
