import { parseUnits } from 'viem'

import { assertFeeBps } from '#defi/lending/loops/core/calls/routerCalls.ts'
import { clamp } from '#defi/lending/loops/core/clamp.ts'
import { bpsOf, lessBps } from '#lib/amounts/bps.ts'

import { noAmount } from './PlanError.ts'

export const SLIPPAGE_BPS = 50
export const DEADLINE_SEC = 900

export const afterSlippage = (amount: bigint, slippageBps = SLIPPAGE_BPS): bigint =>
  lessBps(amount, slippageBps)

export const leverageBpsOf = (leverage: number): number => Math.round(Math.max(1, leverage) * 10_000)

export const borrowShareBpsOf = (share: number, ltv: number): number =>
  Math.round(clamp(share, 0, ltv * 0.99) * 10_000)

export interface LoopSize {
  readonly deposit: bigint
  readonly fee: bigint
  readonly flash: bigint
  readonly borrowToUser: bigint
  /** What the entry swap sells. */
  readonly amountIn: bigint
}

export function sizeLoop(wanted: {
  deposit: bigint
  feeBps: number
  leverageBps: number
  borrowShareBps?: number | undefined
}): LoopSize {
  const { deposit, feeBps, leverageBps, borrowShareBps = 0 } = wanted
  if (deposit <= 0n) throw noAmount()
  assertFeeBps(feeBps)
  if (leverageBps < 10_000) throw new Error('leverage below 1x')
  if (borrowShareBps < 0 || borrowShareBps >= 10_000) throw new Error('borrow share outside 0..1')
  const fee = bpsOf(deposit, feeBps)
  const flash = bpsOf(deposit - fee, leverageBps - 10_000)
  const amountIn = deposit - fee + flash
  return { deposit, fee, flash, borrowToUser: bpsOf(amountIn, borrowShareBps), amountIn }
}

/** What closing at once would return and lose. A gain is a negative loss. */
export function exitLoss({ deposit, flash }: LoopSize, exitOut: bigint) {
  const back = exitOut - flash
  const loss = (deposit - back) * 10_000n
  return { back, lossBps: Number((loss < 0n ? loss : loss + deposit - 1n) / deposit) }
}

/** Nothing when the sale wouldn't repay the loans. */
export const checkExitLoss = (size: LoopSize, exitOut: bigint) =>
  exitOut <= size.flash + size.borrowToUser ? undefined : exitLoss(size, exitOut)

export const holdRemaining = (
  minHoldSec: number | undefined,
  openedAtSec: number | undefined,
  nowSec: number,
): number => (minHoldSec && openedAtSec ? Math.max(0, Math.ceil(openedAtSec + minHoldSec - nowSec)) : 0)

/** Keeps at most 8 decimals, so that a float's noise never asks for more than was typed. */
export function toBaseUnits(amount: number, decimals: number): bigint {
  if (!Number.isFinite(amount) || amount <= 0) return 0n
  const digits = Math.min(decimals, 8) + 1
  const text = amount.toLocaleString('en-US', {
    useGrouping: false,
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  })
  return parseUnits(text.slice(0, -1), decimals)
}
