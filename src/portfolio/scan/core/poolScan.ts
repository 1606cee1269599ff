import type { MarketPair } from '#portfolio/core/marketPair.ts'

import {
  ageInDays,
  bad,
  BRAND_NEW,
  good,
  isNeverSold,
  isOldMarket,
  NEVER_SOLD,
  NO_PRESENCE,
  type RiskFlag,
  type TokenScan,
  warn,
  wholeNumber,
} from './tokenScan.ts'

/** Grades a token by its main pool. */
export function poolScan(chainId: string, address: string, pool: MarketPair, nowMs: number): TokenScan {
  const facts = {
    chainId,
    address,
    symbol: pool.baseToken.symbol,
    name: pool.baseToken.name,
    imageUrl: pool.imageUrl || null,
    priceUsd: pool.priceUsd,
    uncheckedPrice: pool.uncheckedPrice,
    liquidityUsd: pool.liquidityUsd ?? 0,
    volume24h: pool.volume24h ?? 0,
    fdv: pool.fdv,
    marketCap: pool.marketCap,
    priceChange24h: pool.priceChange.h24,
    buys24h: pool.buys24h ?? 0,
    sells24h: pool.sells24h ?? 0,
    ageDays: ageInDays(pool.createdAtMs, nowMs),
    socials: pool.socials,
    websites: pool.websites,
    dexId: pool.dexId,
  }
  return { ...facts, flags: flagsOf(facts) }
}

function flagsOf(scan: Omit<TokenScan, 'flags'>): RiskFlag[] {
  const { liquidityUsd, ageDays, volume24h, socials, websites, buys24h, sells24h } = scan
  const flags = [liquidityFlag(liquidityUsd)]
  if (ageDays !== null && ageDays < 1) flags.push(BRAND_NEW)
  if (ageDays !== null && isOldMarket(ageDays)) flags.push(good(`${Math.round(ageDays)} days old`))
  flags.push(volume24h < 1_000 ? warn('Thin 24h volume') : good(`24h vol $${wholeNumber(volume24h)}`))
  if (socials.length === 0 && websites === 0) flags.push(NO_PRESENCE)
  if (isNeverSold(scan)) flags.push(NEVER_SOLD)
  if (sells24h > 3 * buys24h) flags.push(warn('Sells heavily outpacing buys (24h)'))
  return flags
}

function liquidityFlag(usd: number): RiskFlag {
  if (usd < 10_000) return bad('Very low liquidity (<$10k) — high slippage / rug risk')
  return usd < 50_000 ? warn('Low liquidity (<$50k)') : good(`Liquidity $${wholeNumber(usd)}`)
}
