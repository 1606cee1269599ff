import { displayNumber } from '#lib/amounts/displayNumber.ts'

/** What one address holds of a chain's own coin. */
export interface ChainBalance {
  /** In whole coins, for showing. */
  readonly amount: number
  readonly raw: bigint
  /** False when the source gave no usable answer: the zeros then mean nothing. */
  readonly available: boolean
}

export const EMPTY_BALANCE: ChainBalance = { amount: 0, raw: 0n, available: false }

/** Never throws: whatever `read` throws makes the balance unavailable. */
export async function chainBalance(decimals: number, read: () => Promise<bigint>): Promise<ChainBalance> {
  try {
    const raw = await read()
    return { amount: displayNumber(raw, decimals), raw, available: true }
  } catch {
    return EMPTY_BALANCE
  }
}
