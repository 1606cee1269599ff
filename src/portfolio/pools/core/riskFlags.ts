/*
 * Grades a pool by the figures of its row and gives the flags in the order of the checks. The
 * flags add up, except that thin and low liquidity exclude each other.
 */
import { bad, isNeverSold, NEVER_SOLD, type RiskFlag, warn } from '#portfolio/scan/core/tokenScan.ts'
import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'

import type { DiscoverRow } from './discoverRow.ts'

/** The terminal translates the labels by their exact wording. */
export function riskFlags(row: DiscoverRow): RiskFlag[] {
  const { liquidityUsd, ageHours, volume24h, buys24h, sells24h, change24h } = row
  const trades = buys24h + sells24h
  const flags: RiskFlag[] = []
  if (copiesVerifiedTicker({ ...row, address: row.tokenAddress })) flags.push(bad('Copies a known symbol'))
  if (liquidityUsd < 5_000) flags.push(bad(`Thin liquidity ${liquidityUsd < 1_000 ? '<$1k' : '<$5k'}`))
  else if (liquidityUsd < 25_000) flags.push(warn('Low liquidity'))
  if (ageHours < 24) flags.push(warn(ageHours < 1 ? 'Minutes old' : 'Under a day old'))
  // Without depth the division would give Infinity or NaN. Exactly 50 times, such as 1,250,000
  // over 25,000, isn't flagged yet.
  if (liquidityUsd > 0 && volume24h / liquidityUsd > 50) flags.push(warn('Volume >50x liquidity'))
  if (isNeverSold(row)) flags.push(NEVER_SOLD)
  if (trades > 30 && sells24h > 3 * buys24h) flags.push(bad('Heavy net selling'))
  if (trades > 0 && trades < 10) flags.push(warn('Barely traded'))
  // `Math.round` takes halves upwards, so -85.5 becomes -85 and reads "Down 85%".
  if (change24h <= -80) flags.push(bad(`Down ${-Math.round(change24h)}% in 24h`))
  return flags
}
