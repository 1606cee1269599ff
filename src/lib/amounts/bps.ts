/** So many basis points of an amount, rounded down. */
export const bpsOf = (amount: bigint, bps: number): bigint => (amount * BigInt(bps)) / 10_000n

/** What slippage or a fee leaves of an amount, rounded down. */
export const lessBps = (amount: bigint, bps: number): bigint =>
  bpsOf(amount, 10_000 - Math.min(10_000, Math.max(0, Math.round(bps))))
