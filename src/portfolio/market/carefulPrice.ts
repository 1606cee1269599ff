import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'
import { LAUNCHPAD_PRICES } from '#portfolio/launchpads/launchpadPrices.ts'

import { DexScreenerPrices, GeckoTerminalPrices, isUntold, MajorPrices } from './prices.ts'

const MARKET_MS = 3000

/**
 * For what can leave the account without a question: the most that any market says of a coin, in dollars for a whole
 * one. Null where nobody knows a checked price, so that the person has to decide. Never rejects.
 */
export async function carefulPrice(
  chainId: string,
  address: string,
  fetch: Fetch = serviceFetch.market,
): Promise<number | null> {
  const { priceAddress: place = address, symbol } = curatedToken(chainId, address) ?? {}
  const [pool, major, other] = await Promise.all([
    withTimeout(new DexScreenerPrices(fetch).getQuotes(chainId, [place]), MARKET_MS),
    withTimeout(new MajorPrices(fetch).getPrices(chainId, [place]), MARKET_MS),
    withTimeout(new GeckoTerminalPrices(fetch).getQuotes(chainId, [place]), MARKET_MS),
  ])
  const key = place.toLowerCase()
  const [deepest, second] = [pool?.get(key), other?.get(key)]
  const checked = [
    // Anybody can open a pool whose depth no market tells.
    deepest?.isBacked === 'yes' && deepest.poolUsd !== undefined && deepest.price,
    isUntold(deepest) && second?.isBacked === 'yes' && second.price,
    major?.get(key),
    isPegged(symbol) && 1,
  ].filter(Boolean)
  const launched = checked.length > 0 ? undefined : await launchpadPrice(chainId, address, fetch)
  if (checked.length === 0 && !launched) return null
  return Math.max(...[...checked, launched, deepest?.price, second?.price].map((one) => one || 0))
}

async function launchpadPrice(chainId: string, address: string, fetch: Fetch): Promise<number | undefined> {
  const launchpad = LAUNCHPAD_PRICES.find((one) => one.chainId === chainId)
  const launched = launchpad && (await withTimeout(launchpad.find(address, fetch), MARKET_MS))
  return launched?.price ?? undefined
}
