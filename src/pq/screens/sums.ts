import type { ChainDescriptor } from '#core/chains/chains.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

/** "12.5 USDC" */
export function sumOf(raw: bigint, { decimals, symbol }: { decimals: number; symbol: string }): string {
  return `${formatFineAmount(displayNumber(raw, decimals))} ${symbol}`
}

/** The same for the network's own coin; a dash while it is unknown. */
export function coinSum(raw: bigint | undefined, { gasToken }: ChainDescriptor): string {
  return raw === undefined ? '—' : sumOf(raw, gasToken)
}
