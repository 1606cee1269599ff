import { type Address, maxUint256 as ALL } from 'viem'

import { buildCloseCalls, when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { noSwap } from '#defi/lending/loops/core/calls/swapSteps.ts'
import { formatUnitsFixed } from '#defi/lending/loops/core/figureTexts.ts'
import { morphoDebtNow } from '#defi/lending/loops/core/plan/morphoMaths.ts'
import { priceGapBps } from '#defi/lending/loops/core/plan/fairPrice.ts'
import { PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import type { LoopMarketRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import {
  afterSlippage,
  DEADLINE_SEC,
  holdRemaining,
  SLIPPAGE_BPS,
} from '#defi/lending/loops/core/plan/sizing.ts'
import { type LoopPosition, readLoopPosition } from '#defi/lending/loops/markets/readLoopPosition.ts'
import { readOracleValues } from '#defi/lending/loops/markets/readOracleValues.ts'
import { type LoopContext, quoteSwapLeg, swapStepFromQuote } from '#defi/lending/loops/quotes/quoteSwapLeg.ts'
import { nowOf, type SwapLegQuote } from '#defi/lending/loops/quotes/swapLeg.ts'
import { bpsOf } from '#lib/amounts/bps.ts'

import { grantOf, type LendPlan, noLiquidity, nowSecOf, stateOf } from './lendPlans.ts'

const DEBT_PAD_BPS = 10
const SIZING_TRIES = 4

export type CloseMode = 'all-to-debt' | 'repay-keep'

interface CloseRequest {
  readonly owner: Address
  readonly ref: LoopMarketRef
  readonly mode: CloseMode
  readonly openedAtSec?: number | undefined
  readonly slippageBps?: number
}

export interface LoopClosePlan extends LendPlan {
  readonly mode: CloseMode
  readonly debt: bigint
  /** The padded debt, which the sale must bring. */
  readonly cover: bigint
  readonly sold: bigint
  readonly minBack: bigint
  /** What the sale should bring beyond the repayment. */
  readonly back: bigint
  readonly kept: bigint
  /** By how much the sale pays less than the market's own oracle says. A way out stays open, so it only warns. */
  readonly priceGapBps: number
  /** For how many minutes the snapshot says that the market keeps the position. Only the chain can forbid to close it. */
  readonly heldForMin: number
  readonly route: SwapLegQuote['venue'] | 'none'
}

interface Sale {
  readonly collateral: bigint
  readonly cover: bigint
  readonly slippageBps: number
  readonly quote: (amountIn: bigint) => Promise<SwapLegQuote>
  readonly debtDecimals: number
}

/** What has to be repaid before the deadline, and at what price the collateral sells. */
export async function readExit(
  context: LoopContext,
  { owner, ref, slippageBps = SLIPPAGE_BPS }: Pick<CloseRequest, 'owner' | 'ref' | 'slippageBps'>,
) {
  const position = await readLoopPosition(context.client, owner, ref)
  if (position.collateral === 0n && position.debt === 0n)
    throw new PlanError('no-position', 'No position to close in this market.')
  const nowSec = nowSecOf(context.io, position)

  const deadline = BigInt(nowSec + DEADLINE_SEC)
  const debt =
    position.adapter === 'morpho'
      ? morphoDebtNow(position, position.chainTime - position.lastUpdate + BigInt(DEADLINE_SEC))
      : position.debt
  const cover = debt === 0n ? 0n : debt + bpsOf(debt, DEBT_PAD_BPS) + 1n
  const quote = (amountIn: bigint) =>
    quoteSwapLeg(context, ref, position, { side: 'exit', amountIn, slippageBps, deadline })
  return { position, nowSec, deadline, debt, cover, quote }
}

/** What is missing of `cover`, with some room for the price to move on. */
export function shortageOf(cover: bigint, proceeds: bigint): bigint {
  const short = cover - proceeds
  if (short < 0n || cover === 0n) return 0n
  return short + proceeds / 200n + 1n
}

export async function planLoopClose(context: LoopContext, request: CloseRequest): Promise<LoopClosePlan> {
  const { owner, ref, mode, slippageBps = SLIPPAGE_BPS } = request
  const { position, nowSec, deadline, debt, cover, quote } = await readExit(context, request)
  const { collateral, debtDecimals, collateralDecimals } = position
  assertCanUnwind(position, cover)

  const sell = mode === 'all-to-debt' ? sellAll : debt > 0n ? sellEnough : undefined
  const sale = await sell?.({ collateral, cover, slippageBps, quote, debtDecimals })
  const sold = sale?.amountIn ?? 0n
  const fair =
    sale &&
    (await readOracleValues(context.client, ref, position, { debt: sale.amountOut, collateral: sold }).catch(
      () => undefined,
    ))

  const params = {
    exit: sale ? swapStepFromQuote(sale, sale.minOut, 'exit') : noSwap(),
    unwrap: false,
    deadline,
  }
  const shared = { deauthorize: true, state: stateOf(position) }
  return {
    calls: buildCloseCalls(
      owner,
      ref.adapter === 'morpho'
        ? {
            ...ref,
            ...shared,
            params: { market: ref.params, repayShares: ALL, withdrawAmount: ALL, ...params },
          }
        : { ...ref, ...shared, params: { ...ref, repayAmount: ALL, redeemShares: ALL, ...params } },
    ),
    mode,
    debt,
    cover,
    sold,
    minBack: sale ? sale.minOut - cover : 0n,
    back: sale ? sale.amountOut - debt : 0n,
    kept: collateral - sold,
    priceGapBps: fair ? priceGapBps(fair.debt, fair.collateral, ref.pt) : 0,
    heldForMin: Math.ceil(holdRemaining(ref.minHoldSec, request.openedAtSec, nowSec) / 60),
    route: sale?.venue ?? 'none',
    setup: when(!position.authorized, grantOf(position)),
    debtDecimals,
    collateralDecimals,
    quotedAt: sale?.at ?? nowOf(context.io),
    deadline,
  }
}

function assertCanUnwind(position: LoopPosition, cover: bigint): void {
  if (cover > position.flashLiquidity)
    throw noLiquidity(
      position.flashLiquidity,
      position.debtDecimals,
      (max) =>
        `The flash loan source holds only ${max} right now, less than this position's debt. Try again later.`,
    )
  if (position.adapter === 'euler' && position.collateralCash < position.collateral)
    throw noLiquidity(
      position.collateralCash,
      position.collateralDecimals,
      () =>
        'The collateral vault does not hold enough cash to pay this position out right now. Try again later.',
    )
  if (position.collateral === 0n) throw saleShort(position, cover, 0n)
}

const saleShort = ({ debtDecimals }: Pick<Sale, 'debtDecimals'>, cover: bigint, proceeds: bigint) => {
  const short = formatUnitsFixed(shortageOf(cover, proceeds), debtDecimals)
  return new PlanError('sale-short', `Selling the collateral brings ${short} less than the debt.`, { short })
}

async function sellAll({ collateral, cover, slippageBps, quote, debtDecimals }: Sale) {
  const all = await quote(collateral)
  const minOut = afterSlippage(all.amountOut, slippageBps)
  if (minOut <= cover) throw saleShort({ debtDecimals }, cover, minOut)
  return { ...all, minOut }
}

/** Estimates the sale from the price of selling everything, and corrects it by what each quote lacks. */
async function sellEnough(wanted: Sale) {
  const all = await sellAll(wanted)
  const { collateral, cover, slippageBps, quote } = wanted
  let amount = (collateral * cover * BigInt(10_020 + slippageBps)) / (priced(all.amountOut) * 10_000n) + 1n
  for (let tries = 0; tries < SIZING_TRIES; tries++) {
    if (amount >= collateral) throw new PlanError('takes-all', 'Repaying would take all of the collateral.')
    const part = await quote(amount)
    const least = afterSlippage(part.amountOut, slippageBps)
    if (least >= cover) return { ...part, minOut: cover, at: Math.min(all.at, part.at) }
    amount = (amount * cover * 10_030n) / (priced(least) * 10_000n) + 1n
  }
  throw new PlanError('quote-unavailable', 'Could not size the repayment sale. Try again in a moment.')
}

function priced(amountOut: bigint): bigint {
  if (amountOut === 0n) throw new PlanError('no-route', 'The exit has no price right now.')
  return amountOut
}
