import { NEAR_YOCTO } from '#core/chains/near/nearCosts.ts'

export const MILLI_NEAR = NEAR_YOCTO / 1000n

/** What is left of `amount` above `floor`; never negative. */
export const above = (amount: bigint, floor: bigint): bigint => (amount > floor ? amount - floor : 0n)

export const smaller = (a: bigint, b: bigint): bigint => (a < b ? a : b)
