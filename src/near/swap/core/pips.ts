import { PIPS } from '#core/chains/near/dclPoolId.ts'

/** Rounded down. */
export function taxOf(amount: bigint, pips: number): bigint {
  return amount > 0n && pips > 0 ? (amount * BigInt(pips)) / BigInt(PIPS) : 0n
}

export const afterTax = (amount: bigint, pips: number): bigint => amount - taxOf(amount, pips)

/** 2000 is "0.2%". */
export const fmtPips = (pips: number): string => `${Math.round(pips / 100) / 100}%`
