import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { formatUnitsFixed } from '#defi/lending/loops/core/figureTexts.ts'
import { PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import type { LoopPosition } from '#defi/lending/loops/markets/readLoopPosition.ts'
import { type LoopIo, nowOf } from '#defi/lending/loops/quotes/swapLeg.ts'

export type LendSetup = 'approve' | 'morpho-auth' | 'euler-operator'

export interface LendPlan {
  readonly calls: readonly LoopCall[]
  /** The permissions that it grants. */
  readonly setup: readonly LendSetup[]
  readonly debtDecimals: number
  readonly collateralDecimals: number
  /** When its oldest quote was made, in milliseconds. */
  readonly quotedAt: number
  readonly deadline: bigint
}

/** A device whose clock lags must not sign a deadline that has passed. */
export const nowSecOf = (io: Pick<LoopIo, 'now'>, { chainTime }: Pick<LoopPosition, 'chainTime'>): number =>
  Math.max(Number(chainTime), Math.floor(nowOf(io) / 1_000))

export const stateOf = ({ allowance, authorized }: LoopPosition) => ({
  allowance,
  morphoAuthorized: authorized,
  eulerOperator: authorized,
})

export const grantOf = ({ adapter }: LoopPosition): LendSetup =>
  adapter === 'morpho' ? 'morpho-auth' : 'euler-operator'

export function noLiquidity(most: bigint, decimals: number, sentence: (max: string) => string): PlanError {
  const max = formatUnitsFixed(most, decimals)
  return new PlanError('no-liquidity', sentence(max), { max })
}
