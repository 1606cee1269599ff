/** In sat/vB. */
export const MIN_FEE_RATE = 1
export const MAX_FEE_RATE = 500

/** In satoshis. */
export const feeForVsize = (feeRate: number, vsize: number): bigint => BigInt(Math.ceil(feeRate * vsize))
