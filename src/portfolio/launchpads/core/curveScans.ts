/*
 * Turns a launchpad token's record into the common scan shape, with risk flags that suit a bonding
 * curve. Both scans put the token's stage first, then liquidity and age, then what their source
 * can add, and they share the helpers for curve flags and links. The current time is passed in and
 * nothing is fetched here, so the caller has to load the curve and holder data beforehand.
 */
import {
  ageInDays,
  bad,
  BRAND_NEW,
  good,
  NO_PRESENCE,
  type RiskFlag,
  type TokenScan,
  warn,
  wholeNumber,
} from '#portfolio/scan/core/tokenScan.ts'

import { type HolderConcentration, nadFunConcentrationFlags } from './nadFunConcentration.ts'
import {
  type NadFunCurve,
  nadFunLiquidityUsd,
  nadFunMarketCapUsd,
  nadFunPrice,
  type NadFunToken,
  nadFunVenueId,
} from './nadFunToken.ts'
import { type PumpFunCoin, pumpFunLiquidityUsd, pumpFunPrice } from './pumpFunCoin.ts'

/** Launchpads don't report these. */
const NO_TRADE_FIGURES = { volume24h: 0, priceChange24h: null, buys24h: 0, sells24h: 0 }

export function pumpFunScan(coin: PumpFunCoin, nowMs: number): TokenScan {
  const liquidityUsd = pumpFunLiquidityUsd(coin)
  const ageDays = ageInDays(coin.created_timestamp, nowMs)
  const flags = [
    warn('Pre-bond — trading on the pump.fun bonding curve, not a DEX yet'),
    ...curveFlags(liquidityUsd, ageDays),
  ]
  // A record from the token list never has links, so their absence says nothing.
  if (coin.liquidity_usd === undefined && !hasLinks(coin)) flags.push(NO_PRESENCE)
  return {
    chainId: 'solana',
    address: coin.mint,
    symbol: coin.symbol,
    name: coin.name,
    imageUrl: coin.image_uri,
    priceUsd: pumpFunPrice(coin),
    liquidityUsd,
    fdv: coin.usd_market_cap ?? null,
    marketCap: coin.usd_market_cap ?? null,
    ageDays,
    dexId: 'pump.fun',
    flags,
    ...presenceOf(coin),
    ...NO_TRADE_FIGURES,
  }
}

/**
 * Curve and concentration are optional. Without the curve the stage flag has no percentage, and
 * without the concentration the flags about large holders are left out.
 */
export function nadFunScan(
  token: NadFunToken,
  nowMs: number,
  curve?: NadFunCurve | null,
  concentration?: HolderConcentration | null,
): TokenScan {
  const { address, symbol, name, imageUrl, holderCount } = token
  // Unknown liquidity counts as 0, so it is flagged as thin instead of passing unnoticed.
  const liquidityUsd = nadFunLiquidityUsd(token) ?? 0
  const ageDays = ageInDays(token.createdAtMs, nowMs)
  const marketCap = nadFunMarketCapUsd(token)
  const flags = [stageFlag(token, curve), ...curveFlags(liquidityUsd, ageDays)]
  // One to nine holders raise the flag; a count of 0 raises none.
  if (holderCount >= 1 && holderCount <= 9)
    flags.push(warn(`Only ${holderCount} ${holderCount === 1 ? 'holder' : 'holders'}`))
  if (concentration) flags.push(...nadFunConcentrationFlags(concentration))
  if (!hasLinks(token)) flags.push(NO_PRESENCE)
  if (token.nsfw) flags.push(warn('Flagged NSFW on nad.fun'))
  return {
    chainId: 'monad',
    address,
    symbol,
    name,
    imageUrl,
    priceUsd: nadFunPrice(token),
    liquidityUsd,
    fdv: marketCap,
    marketCap,
    ageDays,
    dexId: nadFunVenueId(token),
    flags,
    ...presenceOf(token),
    ...NO_TRADE_FIGURES,
  }
}

/**
 * Graduation is tested first, so a curve passed along with a graduated token is ignored.
 */
function stageFlag({ graduated }: NadFunToken, curve: NadFunCurve | null | undefined): RiskFlag {
  if (graduated) return good('Graduated — trading in a real pool, not on the curve')
  if (!curve) return warn('On the nad.fun bonding curve, not a DEX yet')
  return warn(`On the nad.fun bonding curve — ${curve.progressPct.toFixed(1)}% to graduation`)
}

function curveFlags(liquidityUsd: number, ageDays: number | null): RiskFlag[] {
  const amount = `$${wholeNumber(liquidityUsd)}`
  // 4,999 dollars is bad and 5,000 a warning. No amount earns a good flag here.
  const depth =
    liquidityUsd < 5_000 ? bad(`Thin curve liquidity (${amount})`) : warn(`Curve liquidity ${amount}`)
  // An unknown age adds no flag, and neither does an age of exactly one day.
  return ageDays !== null && ageDays < 1 ? [depth, BRAND_NEW] : [depth]
}

type Links = Partial<Record<'twitter' | 'telegram' | 'website', string | null>>

/**
 * Null, undefined and an empty string all count as no link.
 */
const hasLinks = ({ twitter, telegram, website }: Links) => Boolean(twitter || telegram || website)

function presenceOf(links: Links): Pick<TokenScan, 'socials' | 'websites'> {
  // Socials keep the names of the links that are set, while a website only counts as 1 or 0.
  return {
    socials: (['twitter', 'telegram'] as const).filter((kind) => links[kind]),
    websites: links.website ? 1 : 0,
  }
}
