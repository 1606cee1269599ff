export const ONE_NEAR = 10n ** 24n
export const MILLI_NEAR = ONE_NEAR / 1000n

/** What is left of `amount` above `floor`; never negative. */
export const above = (amount: bigint, floor: bigint): bigint => (amount > floor ? amount - floor : 0n)

export const smaller = (a: bigint, b: bigint): bigint => (a < b ? a : b)
