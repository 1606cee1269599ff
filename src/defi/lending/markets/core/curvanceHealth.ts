import { HEALTH_FLOOR, type HealthFactor, healthOf } from './health.ts'

export interface CurvanceHealth {
  readonly collateralUsd: number
  readonly maxDebtUsd: number
  readonly debtUsd: number
  readonly healthFactor: HealthFactor
  /** Unix seconds until which the market holds the collateral, after a borrow or a post. */
  readonly cooldownUntil: number
}

export const WHOLE_BPS = 10_000

/** The debt at which collateral of this value begins to be liquidated. */
export function softCollateralUsd(usd: number, collReqSoftBps: number, bufferBps = WHOLE_BPS): number {
  return (usd * curvanceLiquidationLtv(collReqSoftBps) * bufferBps) / WHOLE_BPS
}

export const curvanceLiquidationLtv = (collReqSoftBps: number): number =>
  collReqSoftBps > 0 ? WHOLE_BPS / collReqSoftBps : 0

export function projectCurvanceHealth(
  health: CurvanceHealth,
  softUsdNoDebt: number,
  { debtUsd = 0, collateralUsd = 0, collReqSoftBps = WHOLE_BPS },
  bufferBps = WHOLE_BPS,
): HealthFactor {
  const soft =
    (softUsdOf(health) ?? softUsdNoDebt) + softCollateralUsd(collateralUsd, collReqSoftBps, bufferBps)
  return healthOf(soft, health.debtUsd + debtUsd)
}

export function curvanceHeadroom(health: CurvanceHealth): number {
  const { maxDebtUsd, debtUsd } = health
  return Math.max(0, Math.min(maxDebtUsd, (softUsdOf(health) ?? Infinity) / HEALTH_FLOOR) - debtUsd)
}

export const cooldownLeft = (untilSeconds: number, nowSeconds: number): number =>
  Math.max(0, Math.ceil(untilSeconds - nowSeconds))

/** The reader gives it only as the health factor of an account with debt. */
function softUsdOf({ healthFactor, debtUsd }: CurvanceHealth): number | undefined {
  return healthFactor !== null && debtUsd > 1e-12 ? healthFactor * debtUsd : undefined
}
