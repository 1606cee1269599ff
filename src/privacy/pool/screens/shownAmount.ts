import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import type { DizedoruToken } from '#privacy/pool/service/poolReads.ts'

export function shownAmount(
  raw: bigint,
  { decimals, symbol }: Pick<DizedoruToken, 'decimals' | 'symbol'>,
): string {
  return `${formatCoinAmount(displayNumber(raw, decimals))} ${symbol}`
}
