/*
 * Rates token allowances by what a spender could take from the account at this moment, using only
 * its arguments. Each allowance is matched to a holding of the same token on the same network and
 * goes to `assessHeld` or, without a match, to `assessAbsent`. The results are sorted for display,
 * and `allowanceSummary` totals them.
 */
import { displayNumber } from '#lib/amounts/displayNumber.ts'

/**
 * The scan calls an allowance unlimited only when it is above this value, not when it equals it.
 */
export const UNLIMITED_ALLOWANCE_FLOOR = 2n ** 200n
const HIGH_EXPOSURE_USD = 500
const MEDIUM_EXPOSURE_USD = 25

export interface TokenAllowance {
  readonly chainId: string
  readonly chainName: string
  readonly token: string
  readonly tokenSymbol: string
  readonly tokenDecimals: number
  readonly spender: string
  readonly spenderLabel: string
  /**
   * In the token's smallest unit; `tokenDecimals` turns it into the scale of `Holding.ui`.
   */
  readonly allowanceRaw: bigint
  readonly unlimited: boolean
}

export interface Holding {
  readonly chainId: string
  readonly address: string
  readonly ui: number
  /**
   * Worth of the whole holding, not the price of one token; null when there is no price.
   */
  readonly usd: number | null
}

export interface AllowanceRisk {
  readonly allowance: TokenAllowance
  /** What the spender could take now; 0 when that is not known. */
  readonly exposureUsd: number
  readonly level: 'none' | 'low' | 'medium' | 'high'
  /** The key of its sentence. */
  readonly reason: `risk.${'notHeld' | 'unknown' | 'noPrice' | 'unlimitedNoPrice' | 'unlimited' | 'capped'}`
  /** The account is known to hold none of the token. */
  readonly freeToRevoke: boolean
}

/**
 * Serves as React key, DOM id and key of the revocation states, so the address must be spelled the
 * same everywhere: its case isn't normalised.
 */
export const allowanceKey = ({ chainId, token, spender }: TokenAllowance) => `${chainId}:${token}:${spender}`

/** The most exposed first, the unused last. Where holdings are not known, nothing counts as unused. */
export function assessAllowances(
  allowances: readonly TokenAllowance[],
  holdings: readonly Holding[],
  isKnown: (chainId: string) => boolean,
): AllowanceRisk[] {
  // In the sort, `freeToRevoke` counts as 0 or 1 and decides first; exposure, descending, only
  // orders within each group.
  return allowances
    .map((allowance) => {
      const { chainId, token } = allowance
      // A row with a zero balance is passed over, so it counts as not held. This also keeps the
      // division in `assessHeld` from dividing by zero.
      const held = holdings.find(
        (one) => one.chainId === chainId && one.address.toLowerCase() === token.toLowerCase() && one.ui > 0,
      )
      return held ? assessHeld(allowance, held) : assessAbsent(allowance, isKnown(chainId))
    })
    .toSorted((a, b) => Number(a.freeToRevoke) - Number(b.freeToRevoke) || b.exposureUsd - a.exposureUsd)
}

function assessAbsent(allowance: TokenAllowance, isKnown: boolean): AllowanceRisk {
  return isKnown
    ? { allowance, exposureUsd: 0, level: 'none', reason: 'risk.notHeld', freeToRevoke: true }
    : { allowance, exposureUsd: 0, level: 'low', reason: 'risk.unknown', freeToRevoke: false }
}

function assessHeld(allowance: TokenAllowance, { ui, usd }: Holding): AllowanceRisk {
  const { unlimited, allowanceRaw, tokenDecimals } = allowance
  const risk = { allowance, exposureUsd: 0, level: 'low', freeToRevoke: false } as const
  if (usd === null) return { ...risk, reason: unlimited ? 'risk.unlimitedNoPrice' : 'risk.noPrice' }
  const reachable = unlimited ? ui : Math.min(ui, displayNumber(allowanceRaw, tokenDecimals))
  // With the whole holding in reach, `usd` is taken as it is, free of rounding. Otherwise it is a
  // share: 30 of 90 tokens worth $90 give 30 × 1 = $30.
  const exposureUsd = Math.max(0, reachable === ui ? usd : reachable * (usd / ui))
  const lesser = exposureUsd >= MEDIUM_EXPOSURE_USD ? 'medium' : 'low'
  // Only an unlimited allowance can be 'high': at $5000 a capped one stays 'medium'. Both limits
  // are inclusive, so $500 is enough.
  const level = unlimited && exposureUsd >= HIGH_EXPOSURE_USD ? 'high' : lesser
  return { ...risk, exposureUsd, level, reason: unlimited ? 'risk.unlimited' : 'risk.capped' }
}

export function allowanceSummary(risks: readonly AllowanceRisk[]) {
  return {
    totalExposureUsd: risks.reduce((sum, { exposureUsd }) => sum + exposureUsd, 0),
    highCount: risks.filter(({ level }) => level === 'high').length,
    staleCount: risks.filter(({ freeToRevoke }) => freeToRevoke).length,
  }
}
