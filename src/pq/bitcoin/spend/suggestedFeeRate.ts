import { MAX_FEE_RATE } from '#core/pq/bitcoin/transaction/feeForVsize.ts'

/** In sat/vB, as the network's estimate. A spend can't be made anew at a higher fee, so it offers a little more. */
export const suggestedFeeRate = (estimate: number): number =>
  Math.min(MAX_FEE_RATE, Math.ceil(Math.max(2, 1.25 * estimate) * 10) / 10)
