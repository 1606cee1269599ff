import { lessBps } from '#lib/amounts/bps.ts'

/** The least that a trade may give: the quote less the slippage, rounded down. */
export const curveMinOut = (quoted: bigint, slippagePct: number): bigint => lessBps(quoted, slippagePct * 100)

interface Arrival {
  readonly arrived: bigint
  readonly quoted: bigint
  /** What can leave the account, with what has arrived. */
  readonly movable: bigint
}

/**
 * What a buy may spend after a conversion. The cap at 2 % above the quote keeps an unrelated payment that arrives in the
 * same minutes out of the trade.
 */
export function spendableArrival({ arrived, quoted, movable }: Arrival, keptBack: bigint): bigint {
  const cap = (quoted * 102n) / 100n
  const [least = 0n] = [arrived, cap, movable].toSorted((a, b) => (a < b ? -1 : 1))
  return least > keptBack ? least - keptBack : 0n
}

export const lamportsOf = (value: unknown): bigint | null =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 ? BigInt(value) : null
