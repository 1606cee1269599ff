import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { type HeldCoin, spendableAfterReserve } from './gasReserve.ts'

interface Holding extends HeldCoin {
  /** In whole tokens. */
  readonly ui: number
  /** Null when no price is known. */
  readonly usd: number | null
}

/** The holding that a form starts with: the one worth most after the reserve for fees, else the first that can be spent. */
export function pickSpendRow<Row extends Holding>(rows: readonly Row[]): Row | undefined {
  const spendable = rows
    .map((row) => ({ row, amount: displayNumber(spendableAfterReserve(row), row.token.decimals) }))
    .filter(({ amount }) => amount > 0)
    .map(({ row, amount }) => ({
      row,
      worth: row.ui > 0 ? amount * Math.max(0, (row.usd ?? 0) / row.ui) : 0,
    }))
  const [best] = spendable.toSorted((a, b) => b.worth - a.worth)
  return best?.row ?? rows[0]
}
