import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatPercent } from '#lib/format/percent.ts'

export const percentOf = (fraction: number | null, decimals = 2): string =>
  formatPercent(fraction === null ? null : fraction * 100, decimals)

export const tokensOf = (raw: bigint, decimals: number, places = 4): string =>
  formatAmount(displayNumber(raw, decimals), places)
