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

/** The same for the most that can be sent. */
export const limitText = (raw: bigint, coin: Coin): string => `${limitFigure(raw, coin)} ${coin.symbol}`

/** It is cut, not rounded, so that it can be typed. */
export function limitFigure(raw: bigint, { decimals }: Pick<Coin, 'decimals'>): string {
  const amount = displayNumber(raw, decimals)
  if (amount < 0.000001) return formatFineAmount(amount)
  const places = amount >= 1000 ? 2 : decimals <= 8 ? decimals : 6
  return formatAmount(Number(amountText(raw, decimals, places)), places)
}

/** The same for the network's own coin; a dash while it is unknown. */
export function coinSum(raw: bigint | undefined, { gasToken }: ChainDescriptor): string {
  return raw === undefined ? '—' : sumOf(raw, gasToken)
}
