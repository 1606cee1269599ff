import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'

export const ZEC_DECIMALS = 8

export const zecText = (zatoshi: bigint): string =>
  formatAmount(displayNumber(zatoshi, ZEC_DECIMALS), ZEC_DECIMALS)
