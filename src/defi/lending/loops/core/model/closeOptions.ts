import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'

import { exitCostBps } from './curves.ts'
import type { LoopQuote } from './quoteLoop.ts'

export interface CloseOption {
  readonly mode: 'instant-all-mon' | 'repay-keep-lst' | 'native-unstake'
  /** `mon` in debt tokens, `lst` in collateral tokens. */
  readonly receive: { readonly mon: number; readonly lst: number }
  readonly cost: number
  readonly waitHours: number
  readonly steps: 1 | 2
}

export function closeOptions(
  { collateral, fairPrice }: LoopMarket,
  { collateralValue, debt }: Pick<LoopQuote, 'collateralValue' | 'debt'>,
): CloseOption[] {
  const costOf = (size: number) => (size * exitCostBps(collateral.instantExit, size)) / 10_000
  const leftAfter = (cost: number) => Math.max(0, collateralValue - debt - cost)
  const [sellAll, cost] = [costOf(collateralValue), costOf(debt)]
  const rest = leftAfter(cost)
  const lst = fairPrice > 0 ? rest / fairPrice : rest
  return [
    {
      mode: 'instant-all-mon',
      receive: { mon: leftAfter(sellAll), lst: 0 },
      cost: sellAll,
      waitHours: 0,
      steps: 1,
    },
    { mode: 'repay-keep-lst', receive: { mon: 0, lst }, cost, waitHours: 0, steps: 1 },
    {
      mode: 'native-unstake',
      receive: { mon: rest, lst: 0 },
      cost,
      waitHours: collateral.redeemDelayHours,
      steps: 2,
    },
  ]
}
