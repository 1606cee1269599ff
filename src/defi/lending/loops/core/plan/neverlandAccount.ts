// The collateral of all of an owner's loops vouches for one debt. So a loop's own debt is only a share of it,
// and closing one must leave the others sound.

const TOKEN = 10n ** 18n

/** Values are in the pool's own unit. */
export interface PoolAccount {
  /** The collateral of this loop, in wei. */
  readonly collateral: bigint
  readonly collateralValue: bigint
  readonly debtValue: bigint
  /** On average over all collateral. */
  readonly thresholdBps: bigint
  /** The liquidation threshold of this loop's collateral. */
  readonly ownThresholdBps: bigint
  /** What a whole token is worth. */
  readonly prices: { readonly collateral: bigint; readonly debt: bigint }
}

export const valueOfCollateral = ({ collateral, prices }: Pick<PoolAccount, 'collateral' | 'prices'>) =>
  (collateral * prices.collateral) / TOKEN

/** The whole account's health once this much more is borrowed against this much more collateral. */
export function healthAfterOpening(
  { collateralValue, debtValue, thresholdBps, prices }: PoolAccount,
  added: { readonly collateral: bigint; readonly debt: bigint; readonly lltv: number },
): number {
  const inDebt = (value: bigint) => Number(value) / Number(prices.debt)
  const bought = (Number(added.collateral) / 1e18) * (Number(prices.collateral) / Number(prices.debt))
  const backing = inDebt(collateralValue) * (Number(thresholdBps) / 10_000) + bought * added.lltv
  return backing / (inDebt(debtValue) + Number(added.debt) / 1e18)
}

/** What has to be repaid, in wei, so that the account keeps this health without the loop's collateral. */
export function leastRepayment(account: PoolAccount, healthBps: bigint): bigint {
  const { collateralValue, debtValue, thresholdBps, ownThresholdBps, prices } = account
  const backing = collateralValue * thresholdBps - valueOfCollateral(account) * ownThresholdBps
  const excess = debtValue - (backing > 0n ? backing / healthBps : 0n)
  return excess > 0n ? (excess * TOKEN) / prices.debt + 1n : 0n
}

/**
 * Each loop's share of the common debt: by what it borrowed, or by its value while this device doesn't know that of all of
 * them.
 */
export function splitDebt(
  debt: bigint,
  loops: readonly { readonly value: bigint; readonly borrowed: number | undefined }[],
): { readonly shares: readonly bigint[]; readonly isExact: boolean } {
  const borrowed = loops.map((loop) => BigInt(Math.round((loop.borrowed ?? 0) * 1e6)))
  const isKnown = loops.every((loop) => loop.borrowed !== undefined) && borrowed.some((one) => one > 0n)
  const weights = isKnown ? borrowed : loops.map(({ value }) => value)
  const total = weights.reduce((sum, one) => sum + one, 0n)
  const shares = weights.map((weight) => (total > 0n ? (debt * weight) / total : debt))
  return { shares, isExact: isKnown || loops.length === 1 || debt === 0n }
}
