import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { httpsLink, tokenName, tokenSymbol } from '#portfolio/core/strangerText.ts'

export const PUMP_FUN_DECIMALS = 6

/** In the launchpad's own field names. What the source doesn't say is left out. */
export interface PumpFunCoin {
  mint: string
  name: string
  symbol: string
  image_uri: string | null
  /** It has left the curve. */
  complete: boolean
  raydium_pool: string | null
  usd_market_cap?: number
  /** In base units. */
  total_supply?: number
  /** Only on a record made from Jupiter's token list. */
  liquidity_usd?: number
  /** In milliseconds. */
  created_timestamp?: number
  twitter?: string
  telegram?: string
  website?: string
  /** In lamports. */
  real_sol_reserves?: number
  virtual_sol_reserves?: number
  /** In base units. */
  real_token_reserves?: number
  virtual_token_reserves?: number
}

const FIGURES = ['usd_market_cap', 'total_supply', 'created_timestamp'] as const
const RESERVES = [
  'real_sol_reserves',
  'virtual_sol_reserves',
  'real_token_reserves',
  'virtual_token_reserves',
] as const
const LINKS = ['twitter', 'telegram', 'website'] as const

/** Null for an answer about another mint. */
export function parsePumpFunCoin(mint: string, answer: unknown): PumpFunCoin | null {
  const record = asRecord(answer)
  const symbol = tokenSymbol(record['symbol'])
  if (record['mint'] !== mint || !symbol) return null
  const coin: PumpFunCoin = {
    mint,
    symbol,
    name: tokenName(record['name']) || symbol,
    image_uri: httpsLink(record['image_uri']),
    complete: record['complete'] === true,
    raydium_pool: asText(record['raydium_pool']) || null,
  }
  for (const field of FIGURES) {
    const value = asNumber(record[field])
    if (value !== null && value > 0) coin[field] = value
  }
  for (const field of RESERVES) {
    const value = asNumber(record[field])
    if (value !== null && value >= 0) coin[field] = value
  }
  for (const field of LINKS) {
    const link = httpsLink(record[field])
    if (link) coin[field] = link
  }
  return coin
}

/** From Jupiter's token search, which has neither links nor reserves. */
export function pumpCoinFromJupiter(mint: string, entries: unknown): PumpFunCoin | null {
  const entry = asList(entries)
    .map(asRecord)
    .find(({ id }) => id === mint)
  if (entry?.['launchpad'] !== 'pump.fun') return null
  const { symbol, name, icon, decimals, graduatedPool, graduatedAt, mcap, circSupply, liquidity } = entry
  if (typeof symbol !== 'string' || typeof name !== 'string') return null
  const hasUsualDecimals = !Number.isInteger(decimals) || decimals === PUMP_FUN_DECIMALS
  const createdAtMs = Date.parse(asText(entry['createdAt']))
  return {
    mint,
    name: tokenName(name),
    symbol: tokenSymbol(symbol),
    image_uri: httpsLink(icon),
    complete: Boolean(graduatedPool || graduatedAt),
    raydium_pool: asText(graduatedPool) || null,
    ...(isPositive(mcap) && { usd_market_cap: mcap }),
    ...(isPositive(circSupply) &&
      hasUsualDecimals && { total_supply: Math.round(circSupply * 10 ** PUMP_FUN_DECIMALS) }),
    ...((isPositive(liquidity) || liquidity === 0) && { liquidity_usd: liquidity }),
    ...(!Number.isNaN(createdAtMs) && { created_timestamp: createdAtMs }),
  }
}

const isPositive = (value: unknown): value is number => typeof value === 'number' && value > 0

/** In dollars for one whole coin. */
export function pumpFunPrice({ usd_market_cap: value, total_supply: supply }: PumpFunCoin): number | null {
  return value && supply ? value / (supply / 10 ** PUMP_FUN_DECIMALS) : null
}

/** The real SOL in the curve, in dollars: all that sellers can be paid. 0 when the record doesn't tell. */
export function pumpFunLiquidityUsd(coin: PumpFunCoin): number {
  if (coin.liquidity_usd !== undefined) return coin.liquidity_usd
  const { real_sol_reserves: real, virtual_sol_reserves: sol, virtual_token_reserves: coins } = coin
  if (!real || !sol || !coins) return 0
  // The record has no price of SOL: the ratio of the virtual reserves turns lamports into coins, which have one.
  return ((real * (coins / sol)) / 10 ** PUMP_FUN_DECIMALS) * (pumpFunPrice(coin) ?? 0)
}
