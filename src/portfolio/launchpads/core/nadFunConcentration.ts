/*
 * Turns a sample of a nad.fun token's holders into shares of the total supply, then those shares
 * into risk flags. nadFunConcentration does the arithmetic and hands a HolderConcentration to
 * nadFunConcentrationFlags, which compares it with fixed thresholds and words the result. Neither
 * makes a request, and both work on shares from 0 to 1 that become percentages only in the text.
 */
import { bad, good, type RiskFlag, warn, wholeNumber } from '#portfolio/scan/core/tokenScan.ts'

export interface NadFunHolder {
  address: string
  nickname: string | null
  /** Whole tokens. */
  balance: number
}

/** Shares are parts of the total supply, 0 to 1. */
export interface HolderConcentration {
  holderCount: number
  topShare: number
  top10Share: number
  /** Null when the creator isn't among the sampled holders. */
  creatorShare: number | null
  sampled: number
}

export function nadFunConcentration(
  holders: readonly NadFunHolder[],
  totalSupply: number | null,
  holderCount: number,
  creator?: string | null,
): HolderConcentration | null {
  if (totalSupply === null || totalSupply <= 0 || holders.length === 0) return null
  // Clamped to 0 to 1, since the balances and the supply are separate inputs that may disagree:
  // 1,100 tokens held of 1,000 count as 1.
  const shareOf = (some: readonly NadFunHolder[]) =>
    Math.min(1, Math.max(0, some.reduce((sum, { balance }) => sum + balance, 0) / totalSupply))
  const largest = holders.toSorted((one, other) => other.balance - one.balance)
  // Without a creator the right side is undefined, which no address equals, so `creatorShare` ends
  // up null.
  const own = holders.find(({ address }) => address.toLowerCase() === creator?.toLowerCase())
  return {
    holderCount,
    topShare: shareOf(largest.slice(0, 1)),
    top10Share: shareOf(largest.slice(0, 10)),
    creatorShare: own ? shareOf([own]) : null,
    sampled: holders.length,
  }
}

export function nadFunConcentrationFlags(concentration: HolderConcentration): RiskFlag[] {
  const { creatorShare, topShare, top10Share, holderCount } = concentration
  const flags: RiskFlag[] = []
  // The unrounded share decides: 0.196 reads as 20% but is still a warning.
  if (creatorShare !== null && creatorShare >= 0.05)
    flags.push((creatorShare >= 0.2 ? bad : warn)(`Creator still holds ${percent(creatorShare)} of supply`))
  if (topShare >= 0.5) flags.push(bad(`One wallet holds ${percent(topShare)} of supply`))
  else if (topShare >= 0.2) flags.push(warn(`Largest holder has ${percent(topShare)} of supply`))
  if (top10Share >= 0.5)
    flags.push((top10Share >= 0.8 ? bad : warn)(`Top 10 wallets hold ${percent(top10Share)}`))
  else if (top10Share > 0) flags.push(good(`Top 10 hold ${percent(top10Share)} — spread out`))
  if (holderCount >= 500) flags.push(good(`${wholeNumber(holderCount)} holders`))
  return flags
}

const percent = (share: number) => `${Math.round(share * 100)}%`
