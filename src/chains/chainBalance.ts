import { displayNumber } from '#lib/amounts/displayNumber.ts'

export interface ChainBalance {
  /** In whole coins, for showing. */
  readonly amount: number
  readonly raw: bigint
  /** False when the source gave no usable answer: the zeros then mean nothing. */
  readonly available: boolean
}

export const EMPTY_BALANCE: ChainBalance = { amount: 0, raw: 0n, available: false }

/** Never throws: the balance is unavailable when `read` throws or gives less than nothing. */
export async function chainBalance(decimals: number, read: () => Promise<bigint>): Promise<ChainBalance> {
  try {
    const raw = await read()
    return raw < 0n ? EMPTY_BALANCE : { amount: displayNumber(raw, decimals), raw, available: true }
  } catch {
    return EMPTY_BALANCE
  }
}
