import { nativeFeeCeiling } from './nativeFeeCeiling.ts'

/** For transactions that aren't signed yet, in base units of the network's coin. */
export interface NetworkFee {
  readonly about: bigint
  /** More isn't signed. */
  readonly most: bigint
}

/**
 * The gas limit is above the estimate, and the price may rise while somebody reads. For about ten cents nobody is asked again:
 * on cheap networks the price often doubles within seconds.
 */
export function networkFeeOf(chainId: string, about: bigint, most = about * 2n): NetworkFee {
  const cents = nativeFeeCeiling(chainId) / 100n
  return { about, most: most > cents ? most : cents }
}
