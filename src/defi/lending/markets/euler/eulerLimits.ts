import { eulerMaxBorrow, eulerMaxWithdraw } from '#defi/lending/markets/core/eulerHealth.ts'
import { HEALTH_FLOOR } from '#defi/lending/markets/core/health.ts'

import type { EulerMarket } from './eulerMarkets.ts'
import type { EulerAccountState, EulerPosition } from './readEulerAccount.ts'

/** In whole tokens: what the account's collateral allows, and what the vault can lend. */
export function borrowLimits(
  { vault, collateralVaults }: EulerMarket,
  { controller, positions }: EulerAccountState,
) {
  const backing = collateralVaults.reduce(
    (sum, one) =>
      sum + (positions.get(one.vault.address)?.supplied ?? 0) * (one.vault.price ?? 0) * one.borrowLtv,
    0,
  )
  const health = controller?.address === vault.address ? controller.health : undefined
  const value = controller ? health && eulerMaxBorrow(health) : backing / HEALTH_FLOOR
  return {
    most: value && vault.price ? value / vault.price : 0,
    available: Math.min(vault.cash, Math.max(0, vault.borrowCap - vault.totalBorrowed)),
  }
}

/** Nobody knows what taking this collateral away would do. */
export const isHeldBlind = (
  { collateralEnabled }: EulerPosition,
  { controller }: EulerAccountState,
): boolean => collateralEnabled && controller !== undefined && controller.health === undefined

/** The loan that this deposit backs, whichever market's row shows it. */
export function backedLoan({ vault, collateralEnabled }: EulerPosition, { controller }: EulerAccountState) {
  const ltv = controller?.vault?.ltv.find((one) => one.vault === vault.address)
  return collateralEnabled && ltv && controller?.health ? { health: controller.health, ltv } : undefined
}

/** In whole tokens. The vault checks a withdrawal against the borrow LTV, which can bind before the health floor does. */
export function mostCollateralOut(position: EulerPosition, state: EulerAccountState): number {
  const loan = backedLoan(position, state)
  const byHealth = loan ? eulerMaxWithdraw(loan.health, loan.ltv.liquidation) : Infinity
  if (!loan || byHealth === Infinity) return position.supplied
  const byVault = loan.ltv.borrow > 0 ? (loan.health.headroom * 0.999) / loan.ltv.borrow : Infinity
  const { price } = position.vault
  return price ? Math.min(position.supplied, Math.min(byHealth, byVault) / price) : 0
}
