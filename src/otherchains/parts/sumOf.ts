import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'

interface Coin {
  readonly symbol: string
  readonly decimals: number
}

/** A figure too small for six decimals is printed whole rather than as 0. */
export function figureOf(raw: bigint, { decimals }: Coin): string {
  const amount = displayNumber(raw, decimals)
  return formatAmount(amount, amount < 1e-6 ? 18 : 6)
}

/** "1,250.5 ALGO" */
export const sumOf = (raw: bigint, coin: Coin): string => `${figureOf(raw, coin)} ${coin.symbol}`
