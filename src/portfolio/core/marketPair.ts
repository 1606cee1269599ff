import type { Answer } from '#lib/answer.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import { httpsLink, tokenName, tokenSymbol } from './strangerText.ts'
import { times } from './times.ts'

/** A pool as the service tells of it. Whoever shows or counts something takes it as a `MarketPair`. */
export interface ToldPair {
  /** DexScreener's name of the network. */
  chainId: string
  dexId: string
  pairAddress: string
  baseToken: PairToken
  quoteToken: PairToken
  /** Dollars for one base token; null where the service says none. */
  priceUsd: number | null
  /** Quote tokens for one base token. */
  priceNative: number | null
  /** Null where the service doesn't say, as of a launchpad's curve. */
  liquidityUsd: number | null
  /** Whole tokens of each side in the pool. */
  reserves: { base: number | null; quote: number | null }
  volume24h: number | null
  /** In percent. */
  priceChange: { m5: number | null; h1: number | null; h6: number | null; h24: number | null }
  buys24h: number | null
  sells24h: number | null
  fdv: number | null
  marketCap: number | null
  createdAtMs: number | null
  imageUrl: string
  /** Their kinds: "twitter". */
  socials: readonly string[]
  websites: number
}

export interface PairToken {
  address: string
  symbol: string
  name: string
}

/** A pool by what stands behind it. Of one with an unchecked price, what else is made of that price isn't known either. */
export interface MarketPair extends ToldPair, Offer {
  /** For the quote token; the pair's own is that for the base token. */
  quoteOffer: Offer
}

/** What a pool says of one of its tokens. */
export interface Offer {
  /** Whether enough money stands behind the price. A pool against a token that isn't known to be worth anything can't tell. */
  isBacked: Answer
  /** Dollars for one whole token, where it is. */
  priceUsd: number | null
  /** What the market says otherwise. It is only shown, as unchecked, and counts nowhere. */
  uncheckedPrice: number | null
  /** Both halves of the pool, each for as much as the other token is worth. Null where nobody tells. */
  liquidityUsd: number | null
  /** The market tells only both halves together, and all of it may be the token itself. */
  isUndivided?: boolean
}

/** What is paid with in a pool. */
export interface Money {
  /** Dollars for one whole token. */
  price: number
  /** The most that anybody could be paid for such tokens. */
  mostUsd: number
}

/** A price that less than this stands behind is easily moved. */
export const LEAST_POOL_USD = 500
/** A market's idea of a coin is some minutes apart from another's. */
const NEAR = 1.2

export const isNear = (price: number, other: number): boolean => price < other * NEAR && price > other / NEAR

/** For telling which pool is the deepest. Markets name no depth of a launchpad's curve: any checked pool is deeper. */
export const depthOf = ({ liquidityUsd }: Pick<MarketPair, 'liquidityUsd'>): number =>
  liquidityUsd ?? LEAST_POOL_USD

/**
 * Whoever makes a token can name any price for it in a pool, and fill the pool with it. So a price counts for the money
 * on the other side, and that for its own price.
 */
export function judgedPair(
  pair: ToldPair,
  moneyOf: (token: PairToken) => Money | 'unknown' | undefined,
): MarketPair {
  const { baseToken, quoteToken, priceUsd, priceNative, reserves, liquidityUsd } = pair
  const quoteUsd =
    priceUsd !== null && priceNative !== null && priceNative > 0 ? priceUsd / priceNative : null
  const offer = (
    told: number | null,
    otherTold: number | null,
    held: number | null,
    money?: Money | 'unknown',
  ): Offer => {
    const isEmpty = liquidityUsd !== null && liquidityUsd < LEAST_POOL_USD
    if (!told || !otherTold || !money || money === 'unknown')
      return {
        isBacked: money && isEmpty ? 'no' : 'unknown',
        priceUsd: null,
        uncheckedPrice: told,
        liquidityUsd: money === 'unknown' && !isEmpty ? null : 0,
      }
    const other = times(held, money.price)
    const half = other ?? times(liquidityUsd, 0.5)
    const depth = half === null ? null : Math.min(2 * half, 2 * money.mostUsd, liquidityUsd ?? Infinity)
    // What the market says now is newer than a feed.
    const price = isNear(otherTold, money.price) ? told : (told / otherTold) * money.price
    return depth === null || depth >= LEAST_POOL_USD
      ? {
          isBacked: 'yes',
          priceUsd: price,
          uncheckedPrice: null,
          liquidityUsd: depth,
          isUndivided: other === null && depth !== null,
        }
      : { isBacked: 'no', priceUsd: null, uncheckedPrice: price, liquidityUsd: depth }
  }
  const own = offer(priceUsd, quoteUsd, reserves.quote, moneyOf(quoteToken))
  return {
    ...pair,
    ...(own.priceUsd === null && MADE_OF_THE_PRICE),
    ...own,
    quoteOffer: offer(quoteUsd, priceUsd, reserves.base, moneyOf(baseToken)),
  }
}

const MADE_OF_THE_PRICE = {
  volume24h: null,
  priceChange: { m5: null, h1: null, h6: null, h24: null },
  fdv: null,
  marketCap: null,
} satisfies Partial<ToldPair>

/** The pools in an answer: a list, or an object with one under "pairs". What isn't a pool is left out. */
export function readPairs(answer: unknown): ToldPair[] {
  return asList(isRecord(answer) ? answer['pairs'] : answer)
    .filter(isRecord)
    .map(readPair)
}

function readPair(pair: Record<string, unknown>): ToldPair {
  const trades = asRecord(asRecord(pair['txns'])['h24'])
  const change = asRecord(pair['priceChange'])
  const info = asRecord(pair['info'])
  const liquidity = asRecord(pair['liquidity'])
  return {
    chainId: asText(pair['chainId']),
    dexId: asText(pair['dexId']),
    pairAddress: asText(pair['pairAddress']),
    baseToken: readToken(pair['baseToken']),
    quoteToken: readToken(pair['quoteToken']),
    priceUsd: asNumber(pair['priceUsd']),
    priceNative: asNumber(pair['priceNative']),
    liquidityUsd: asNumber(liquidity['usd']),
    reserves: { base: asNumber(liquidity['base']), quote: asNumber(liquidity['quote']) },
    volume24h: asNumber(asRecord(pair['volume'])['h24']),
    priceChange: {
      m5: asNumber(change['m5']),
      h1: asNumber(change['h1']),
      h6: asNumber(change['h6']),
      h24: asNumber(change['h24']),
    },
    buys24h: asNumber(trades['buys']),
    sells24h: asNumber(trades['sells']),
    fdv: asNumber(pair['fdv']),
    marketCap: asNumber(pair['marketCap']),
    createdAtMs: asNumber(pair['pairCreatedAt']),
    imageUrl: httpsLink(info['imageUrl']) ?? '',
    socials: asList(info['socials']).map((social) => asText(asRecord(social)['type'])),
    websites: asList(info['websites']).length,
  }
}

function readToken(token: unknown): PairToken {
  const { address, symbol, name } = asRecord(token)
  return { address: asText(address), symbol: tokenSymbol(symbol), name: tokenName(name) }
}
