import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { HEALTH_FLOOR, type HealthFactor, healthOf } from './health.ts'

/** Values are in the unit of account of the vault that the account borrows from. */
export interface EulerHealth {
  /** Collateral, weighted by liquidation LTVs. */
  readonly collateralLiq: number
  /** Collateral, weighted by borrow LTVs. */
  readonly collateralBorrow: number
  readonly liability: number
  readonly healthFactor: HealthFactor
  readonly headroom: number
}

type Liquidity = readonly [collateral: bigint, liability: bigint]

export function eulerHealth(atLiquidation: Liquidity, atBorrow: Liquidity, decimals: number): EulerHealth {
  const collateralLiq = displayNumber(atLiquidation[0], decimals)
  const liability = displayNumber(atLiquidation[1], decimals)
  const collateralBorrow = displayNumber(atBorrow[0], decimals)
  return {
    collateralLiq,
    collateralBorrow,
    liability,
    healthFactor: healthOf(collateralLiq, liability),
    headroom: Math.max(0, collateralBorrow - liability),
  }
}

export function projectEulerHealth(
  { collateralLiq, liability }: EulerHealth,
  { debt = 0, collateral = 0, liquidationLtv = 1 },
): HealthFactor {
  return healthOf(collateralLiq + collateral * liquidationLtv, liability + debt)
}

export function eulerMaxBorrow({ collateralLiq, liability, headroom }: EulerHealth): number {
  return Math.min(Math.max(0, collateralLiq / HEALTH_FLOOR - liability), headroom)
}

export function eulerMaxWithdraw(health: EulerHealth, liquidationLtv: number): number {
  if (health.healthFactor === null || liquidationLtv <= 0) return Infinity
  return Math.max(0, (health.collateralLiq - health.liability * HEALTH_FLOOR) / liquidationLtv)
}
