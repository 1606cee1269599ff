import { isRecord } from '#lib/isRecord.ts'

/** A pool as DexScreener tells it. Everything that the service may leave out is optional. */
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
  liquidityUsd: number
  volume24h: number
  /** In percent. */
  priceChange: { m5: number | null; h1: number | null; h6: number | null; h24: number | null }
  buys24h: number
  sells24h: number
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

/** The pools in an answer: a list, or an object with one under "pairs". What isn't a pool is left out. */
export function readPairs(answer: unknown): MarketPair[] {
  const list = isRecord(answer) ? answer['pairs'] : answer
  return Array.isArray(list) ? list.filter(isRecord).map(readPair) : []
}

type Fields = Record<string, unknown>

function readPair(pair: Fields): MarketPair {
  const { h24: trades } = fields(pair['txns'])
  const change = fields(pair['priceChange'])
  const info = fields(pair['info'])
  return {
    chainId: text(pair['chainId']),
    dexId: text(pair['dexId']),
    pairAddress: text(pair['pairAddress']),
    baseToken: readToken(pair['baseToken']),
    quoteToken: readToken(pair['quoteToken']),
    priceUsd: decimal(pair['priceUsd']),
    priceNative: decimal(pair['priceNative']),
    liquidityUsd: finite(fields(pair['liquidity'])['usd']) ?? 0,
    volume24h: finite(fields(pair['volume'])['h24']) ?? 0,
    priceChange: {
      m5: finite(change['m5']),
      h1: finite(change['h1']),
      h6: finite(change['h6']),
      h24: finite(change['h24']),
    },
    buys24h: finite(fields(trades)['buys']) ?? 0,
    sells24h: finite(fields(trades)['sells']) ?? 0,
    fdv: finite(pair['fdv']),
    marketCap: finite(pair['marketCap']),
    createdAtMs: finite(pair['pairCreatedAt']),
    imageUrl: text(info['imageUrl']),
    socials: list(info['socials']).map((social) => text(fields(social)['type'])),
    websites: list(info['websites']).length,
  }
}

function readToken(token: unknown): PairToken {
  const { address, symbol, name } = fields(token)
  return { address: text(address), symbol: text(symbol), name: text(name) }
}

const fields = (value: unknown): Fields => (isRecord(value) ? value : {})
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const text = (value: unknown): string => (typeof value === 'string' ? value : '')
const finite = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null
const decimal = (value: unknown): number | null =>
  typeof value === 'string' && value !== '' ? finite(Number(value)) : finite(value)
