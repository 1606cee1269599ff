// A health factor is collateral, weighted by its liquidation thresholds, over debt. Below 1 a loan can be liquidated.

/** `null` without debt. */
export type HealthFactor = number | null

export type HealthTone = 'none' | 'danger' | 'warn' | 'safe'

/** Where "Max" stops. */
export const HEALTH_FLOOR = 1.05

const NO_DEBT_FROM = 2n ** 255n - 1n
const DUST_USD = 1e-9

/** Contracts give 18 decimals, and about the largest integer for an account without debt. */
export function healthFactorFromRaw(raw: bigint): HealthFactor {
  return raw >= NO_DEBT_FROM ? null : Number(raw) / 1e18
}

export function healthTone(health: HealthFactor): HealthTone {
  if (health === null) return 'none'
  return health < 1.1 ? 'danger' : health < 1.5 ? 'warn' : 'safe'
}

/** Empty at 1, full from 3. */
export function healthBarPct(health: HealthFactor): number {
  return health === null ? 100 : Math.max(0, Math.min(100, Math.round(((health - 1) / 2) * 100)))
}

export function fmtHealth(health: HealthFactor): string {
  return health === null ? '∞' : health > 99 ? '>99' : health.toFixed(2)
}

export function healthOf(weightedCollateral: number, debt: number, dust = 1e-12): HealthFactor {
  return debt <= dust ? null : Math.max(0, weightedCollateral) / debt
}

export interface LoanAccount {
  readonly collateralUsd: number
  readonly debtUsd: number
  readonly availableBorrowsUsd: number
  /** The weighted average of its collateral, as a fraction. */
  readonly liquidationThreshold: number
}

/** Dollars are signed: a withdrawal is negative collateral, at its own asset's threshold `collateralLt`. */
export function projectHealth(
  account: LoanAccount,
  change: { collateralUsd?: number; collateralLt?: number; debtUsd?: number },
): HealthFactor {
  const { collateralUsd = 0, collateralLt = account.liquidationThreshold, debtUsd = 0 } = change
  return healthOf(weighted(account) + collateralUsd * collateralLt, account.debtUsd + debtUsd, DUST_USD)
}

export function maxWithdrawUsd(account: LoanAccount, assetThreshold: number, target = HEALTH_FLOOR): number {
  if (account.debtUsd <= DUST_USD || assetThreshold <= 0) return Infinity
  return Math.max(0, (weighted(account) - account.debtUsd * target) / assetThreshold)
}

export function maxBorrowUsd(account: LoanAccount, target = HEALTH_FLOOR): number {
  return Math.min(Math.max(0, weighted(account) / target - account.debtUsd), account.availableBorrowsUsd)
}

const weighted = (account: LoanAccount) => account.collateralUsd * account.liquidationThreshold
