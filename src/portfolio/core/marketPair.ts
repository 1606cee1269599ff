import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import { httpsLink, tokenName, tokenSymbol } from './strangerText.ts'

/** Everything that the service may leave out is optional. */
export interface MarketPair {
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

/** For telling which pool is the deepest. */
export const depthOf = (pair: MarketPair): number => pair.liquidityUsd ?? 0

/** The pools in an answer: a list, or an object with one under "pairs". What isn't a pool is left out. */
export function readPairs(answer: unknown): MarketPair[] {
  return asList(isRecord(answer) ? answer['pairs'] : answer)
    .filter(isRecord)
    .map(readPair)
}

function readPair(pair: Record<string, unknown>): MarketPair {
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
