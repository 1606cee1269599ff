/*
 * Lists the Kuru order books on Monad and finds one from typed text or from its base token's
 * address. Each entry joins the book and token addresses of the deployment config with a kind, a
 * name, decimals and aliases kept here. Both lookups scan the same constant list and give
 * undefined when nothing fits, so callers must handle that.
 */
import { kuru } from '#config/deployment/kuru.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export const KURU2_CHAIN = 'monad'
export const KURU2_ACCOUNT_CORE = kuru.accountCore
export const KURU2_LIMITER = kuru.limiter
export const KURU2_USDC = kuru.usdc
/** Stands for MON wherever a token address is expected. */
export const KURU2_NATIVE = '0x0000000000000000000000000000000000000000'

export interface Kuru2MarketDef {
  readonly id: string
  readonly address: Hex
  readonly base: string
  readonly quote: string
  readonly label: string
  readonly kind: 'crypto' | 'commodity' | 'stock' | 'etf'
  readonly name: string
  readonly baseToken: Hex
  readonly baseDecimals: number
  readonly aliases?: readonly string[]
  /** Balances rebase, so a transfer can arrive a few atoms short. */
  readonly rebasing?: boolean
}

/**
 * Aliases have to be written in lower case: the lookup lowers the typed word and the base, but
 * compares aliases as they stand.
 */
function row(
  base: keyof typeof kuru.markets,
  kind: Kuru2MarketDef['kind'],
  name: string,
  baseDecimals: number,
  ...aliases: string[]
): Kuru2MarketDef {
  // Order matters: the book's address comes first, its base token second.
  const [address, baseToken] = kuru.markets[base]
  const pair = { id: `${base.toLowerCase()}-usdc`, address, base, quote: 'USDC', label: `${base} / USDC` }
  return {
    ...pair,
    kind,
    name,
    baseToken,
    baseDecimals,
    aliases,
    rebasing: kind === 'stock' || kind === 'etf',
  }
}

export const KURU2_MARKETS: readonly Kuru2MarketDef[] = [
  row('MON', 'crypto', 'Monad', 18),
  row('WETH', 'crypto', 'Wrapped Ether', 18, 'eth'),
  row('cbBTC', 'crypto', 'Coinbase Wrapped BTC', 8, 'btc', 'bitcoin'),
  row('XAUt0', 'commodity', 'Tether Gold', 6, 'xaut', 'xau', 'gold'),
  row('NVDAx', 'stock', 'NVIDIA', 18, 'nvda', 'nvidia'),
  row('TSLAx', 'stock', 'Tesla', 18, 'tsla', 'tesla'),
  row('SPYx', 'etf', 'S&P 500 ETF', 18, 'spy', 'sp500', 's&p 500'),
  row('QQQx', 'etf', 'Nasdaq-100 ETF', 18, 'qqq', 'nasdaq'),
  row('EWYx', 'etf', 'MSCI South Korea ETF', 18, 'ewy', 'korea'),
]

/** The market that a text names: "mon-usdc", "cbBTC / USDC", "gold". Another quote, as in "ETH/BTC", names none. */
export function kuru2MarketIdFrom(text: string | undefined): string | undefined {
  // "$ETH/USDC" is lowered, loses the dollar sign and then "/usdc", and the remaining "eth" finds
  // WETH by its alias. A trailing "usd" is cut as well.
  const word = text
    ?.trim()
    .toLowerCase()
    .replace(/^\$/, '')
    .replace(/[\s/_-]*usdc?$/, '')
  return KURU2_MARKETS.find(
    ({ base, aliases = [] }) => word === base.toLowerCase() || aliases.includes(word ?? ''),
  )?.id
}

export function kuru2MarketForToken(token: string): Kuru2MarketDef | undefined {
  // Both sides are lowered, so a checksummed address and a lower-case one find the same market.
  return KURU2_MARKETS.find(({ baseToken }) => baseToken.toLowerCase() === token.toLowerCase())
}
