import type { ChainDescriptor } from '#core/chains/chains.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount, formatFineAmount } from '#lib/format/amount.ts'

interface Coin {
  readonly decimals: number
  readonly symbol: string
}

/** "12.5 USDC" */
export function sumOf(raw: bigint, { decimals, symbol }: Coin): string {
  return `${formatFineAmount(displayNumber(raw, decimals))} ${symbol}`
}

/** The same for the most that can be sent. It is cut, not rounded, so that it can be typed. */
export function limitText(raw: bigint, coin: Coin): string {
  const amount = displayNumber(raw, coin.decimals)
  if (amount < 0.000001) return sumOf(raw, coin)
  const places = amount >= 1000 ? 2 : coin.decimals <= 8 ? coin.decimals : 6
  return `${formatAmount(Number(amountText(raw, coin.decimals, places)), places)} ${coin.symbol}`
}

/** The same for the network's own coin; a dash while it is unknown. */
export function coinSum(raw: bigint | undefined, { gasToken }: ChainDescriptor): string {
  return raw === undefined ? '—' : sumOf(raw, gasToken)
}
