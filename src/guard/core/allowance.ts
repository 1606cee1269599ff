/** The maxima of the widths in which tokens keep allowances. */
const MAXIMA: readonly bigint[] = [96n, 128n, 160n].map((bits) => 2n ** bits - 1n)

export function isUnlimitedAmount(amount: bigint): boolean {
  return amount > 2n ** 200n || MAXIMA.includes(amount)
}

/** Covers the largest uint48, in which Permit2 keeps times, and everything above. */
export function isNeverExpiring(seconds: bigint): boolean {
  return seconds >= 2n ** 47n
}
