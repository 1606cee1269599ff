import { isChainNative } from '#core/chains/nativeToken.ts'
import { groupBy } from '#lib/groupBy.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import { knownSymbol } from '#portfolio/core/knownSymbol.ts'
import {
  depthOf,
  isNear,
  judgedPair,
  type MarketPair,
  type Money,
  type PairToken,
  type ToldPair,
} from '#portfolio/core/marketPair.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'

import { deepestOffers } from './deepestOffers.ts'
import { getMajorTokenPrices, MAJOR_COINGECKO_IDS } from './majorTokens.ts'
import { CHAIN_FROM_DEXSCREENER_SLUG } from './serviceNetworks.ts'
import { type PairsOf, toldPairs } from './toldPairs.ts'

/** Pools wait for the feed no longer: those of the coins themselves tell as well. */
const FEED_MS = 1000
const MOST_ASKED = 30

/** Unknown is what a service that should tell it was silent about. */
type MoneyIn = (pair: ToldPair) => (token: PairToken) => Money | 'unknown' | undefined

/** Some networks have no name at the service, and are called as here. */
const networkOf = (slug: string): string => CHAIN_FROM_DEXSCREENER_SLUG[slug] ?? slug

/** Some pools are paid in a network's coin itself, and markets list that under its wrapped form. */
function placeOf({ chainId: slug }: ToldPair, { address }: PairToken): string {
  const chainId = networkOf(slug)
  const coin = isChainNative({ chainId, token: address }) ? curatedToken(chainId, 'native') : undefined
  return coin?.priceAddress ?? address
}

const keyOf = (pair: ToldPair, token: PairToken): string =>
  `${pair.chainId}:${placeOf(pair, token).toLowerCase()}`

/**
 * Each pool by what stands behind its prices: dollars, and large coins at the price that the feed tells. Any other token
 * that is paid with there counts for what it brings in pools of its own, as `pairsOf` tells them. Never rejects.
 */
export async function judgePairs(
  pairs: readonly ToldPair[],
  fetch: Fetch,
  pairsOf: PairsOf = toldPairs,
): Promise<MarketPair[]> {
  const isFeedNeeded = pairs.some(
    (pair) => !isPegged(symbolOf(pair, pair.quoteToken) ?? symbolOf(pair, pair.baseToken)),
  )
  const majors = isFeedNeeded ? await withTimeout(getMajorTokenPrices(fetch), FEED_MS) : undefined
  const known: MoneyIn = (pair) => (token) => {
    const symbol = symbolOf(pair, token) ?? ''
    const price = isPegged(symbol) ? 1 : majors?.get(symbol)
    if (price !== undefined) return { price, mostUsd: Infinity }
    return Object.hasOwn(MAJOR_COINGECKO_IDS, symbol) ? 'unknown' : undefined
  }
  const ask = (chainId: string, addresses: readonly string[]) => pairsOf(chainId, addresses, fetch)
  return judgeBy(known, pairs, doubtfulMoney(pairs, known), ask)
}

const symbolOf = ({ chainId }: ToldPair, { address }: PairToken): string | undefined =>
  knownSymbol(networkOf(chainId), address)

interface Doubt {
  slug: string
  address: string
}

/** What a token's deepest pools are paid in, where nothing tells its price, or the market means another one. */
function doubtfulMoney(pairs: readonly ToldPair[], known: MoneyIn): Doubt[] {
  const isSure = (pair: ToldPair) => {
    const money = known(pair)(pair.quoteToken)
    return typeof money === 'object' && isNear((pair.priceUsd ?? 0) / (pair.priceNative ?? 0), money.price)
  }
  return [...groupBy(pairs, (pair) => keyOf(pair, pair.baseToken)).values()].flatMap((pools) => {
    const sure = pools.filter(isSure).map((pair) => depthOf(judgedPair(pair, known(pair))))
    return pools
      .filter((pair) => !isSure(pair) && depthOf(pair) > Math.max(0, ...sure))
      .map((pair) => ({ slug: pair.chainId, address: placeOf(pair, pair.quoteToken) }))
      .filter(({ address }) => address)
  })
}

/** A coin that the feed tells, or would if it answered. */
const isLarge = ({ slug, address }: Doubt): boolean =>
  Object.hasOwn(MAJOR_COINGECKO_IDS, knownSymbol(networkOf(slug), address) ?? '')

async function judgeBy(
  known: MoneyIn,
  pairs: readonly ToldPair[],
  doubts: readonly Doubt[],
  ask: (chainId: string, addresses: readonly string[]) => Promise<ToldPair[][]>,
): Promise<MarketPair[]> {
  const found = new Map<string, Money>()
  const silent = new Set(doubts.map(({ slug, address }) => `${slug}:${address.toLowerCase()}`))
  await Promise.all(
    Array.from(
      groupBy(doubts, ({ slug }) => slug),
      async ([slug, some]) => {
        const addresses = [...new Set(some.map(({ address }) => address))].slice(0, MOST_ASKED)
        const [told] = await ask(networkOf(slug), addresses)
        if (!told) return
        // Only large coins are looked up for it in turn: any other token could be held up by itself.
        const paidIn = some.every(isLarge) ? [] : doubtfulMoney(told, known).filter(isLarge)
        const offers = deepestOffers(await judgeBy(known, told, paidIn, ask))
        for (const address of addresses) {
          const key = `${slug}:${address.toLowerCase()}`
          const offer = offers.get(address.toLowerCase())
          // Nobody told what its own pools are paid in.
          if (offer?.isBacked === 'unknown' && offer.liquidityUsd === null) continue
          silent.delete(key)
          if (offer?.priceUsd && offer.liquidityUsd !== null)
            found.set(key, { price: offer.priceUsd, mostUsd: offer.liquidityUsd / 2 })
        }
      },
    ),
  )
  return pairs.map((pair) =>
    judgedPair(pair, (token) => {
      const key = keyOf(pair, token)
      return found.get(key) ?? known(pair)(token) ?? (silent.has(key) ? 'unknown' : undefined)
    }),
  )
}
