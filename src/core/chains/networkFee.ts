/** What a network takes for transactions that aren't signed yet, in base units of its coin. */
export interface NetworkFee {
  readonly about: bigint
  /** More isn't signed. */
  readonly most: bigint
}
