import { englishNumber, type Figure, isKnown, UNKNOWN } from '#lib/format/englishNumber.ts'
import { formatPercent } from '#lib/format/percent.ts'

/** 0.125 reads 12.50%. */
export const fmtApy = (fraction: Figure): string =>
  isKnown(fraction) ? formatPercent(fraction * 100) : UNKNOWN

/** $12.50; $0.125 with `maxDecimals` 4; $13 with 0. */
export function fmtUsd(usd: Figure, maxDecimals = 2): string {
  const digits = { minimumFractionDigits: Math.min(2, maxDecimals), maximumFractionDigits: maxDecimals }
  return isKnown(usd) ? englishNumber(usd, { style: 'currency', currency: 'USD', ...digits }) : UNKNOWN
}

export const wholePercent = (fraction: number): number => Math.round(fraction * 100)
