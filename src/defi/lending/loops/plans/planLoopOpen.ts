/*
 * Plans the opening of a Morpho or Euler loop: it sizes the deposit, loan and fee, prices the
 * trade both ways, and returns the calls with the figures behind them. The first position read
 * feeds the cheap checks, so a paused router, a short balance or missing liquidity ends the plan
 * before a quote is asked for. The entry quote must come before the exit quote, since the exit
 * sells exactly what the entry is expected to buy. Fair price and starting health are then judged
 * on fresh reads, and the calls are built last. A refusal is thrown as an error, so a returned
 * plan has passed all these checks.
 */
import type { Address } from 'viem'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { buildOpenCalls, when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { approveCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { formatUnitsFixed } from '#defi/lending/loops/core/figureTexts.ts'
import { isLeveraged, type LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import { eulerPlanHealth } from '#defi/lending/loops/core/plan/eulerMaths.ts'
import { assertFairPrice } from '#defi/lending/loops/core/plan/fairPrice.ts'
import { morphoHealth } from '#defi/lending/loops/core/plan/morphoMaths.ts'
import { badMarket, PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import type { EulerRef, LoopMarketRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import {
  afterSlippage,
  checkExitLoss,
  DEADLINE_SEC,
  type LoopSize,
  sizeLoop,
  SLIPPAGE_BPS,
} from '#defi/lending/loops/core/plan/sizing.ts'
import { type LoopPosition, readLoopPosition } from '#defi/lending/loops/markets/readLoopPosition.ts'
import { eulerValue, readOracleValues } from '#defi/lending/loops/markets/readOracleValues.ts'
import { previewOf } from '#defi/lending/loops/markets/tokenReads.ts'
import { type LoopContext, quoteSwapLeg, swapStepFromQuote } from '#defi/lending/loops/quotes/quoteSwapLeg.ts'
import type { SwapLegQuote } from '#defi/lending/loops/quotes/swapLeg.ts'
import { isUserError } from '#lib/UserError.ts'

import { agreedPlan } from './agreedPlan.ts'
import { grantOf, type LendPlan, type LendSetup, noLiquidity, nowSecOf, stateOf } from './lendPlans.ts'

/**
 * Default limit of 3%, used when the request names none.
 */
const MAX_EXIT_LOSS_BPS = 300
/**
 * 1.03 with 18 decimals, the scale in which both health formulas are compared and printed.
 */
const MIN_HEALTH = 1_030_000_000_000_000_000n

interface OpenRequest {
  readonly owner: Address
  readonly ref: LoopMarketRef
  readonly kind: LoopKind
  readonly deposit: bigint
  readonly feeBps: number
  readonly leverageBps: number
  readonly borrowShareBps?: number | undefined
  readonly position?: LoopPosition
  readonly slippageBps?: number
  readonly maxExitLossBps?: number
  readonly minHealth?: bigint
}

export interface LoopOpenPlan extends LendPlan, LoopSize {
  readonly minCollateral: bigint
  readonly route: SwapLegQuote['venue']
  /** What closing at once would return and lose. */
  readonly exitBack: bigint
  readonly exitLossBps: number
  readonly healthFactor: bigint | undefined
  /** Adds to a position that was there. */
  readonly isMore: boolean
}

/** Refuses a loop that couldn't be sold back at once without a large loss, or would start near liquidation. */
export async function planLoopOpen(context: LoopContext, request: OpenRequest): Promise<LoopOpenPlan> {
  const { owner, ref, kind, deposit, feeBps, slippageBps = SLIPPAGE_BPS } = request
  // Kinds without leverage are pinned to 10,000 bps, which is 1x, whatever the request says. The
  // borrow share is likewise passed on for 'borrow-back' alone.
  const size = sizeLoop({
    deposit,
    feeBps,
    leverageBps: isLeveraged(kind) ? request.leverageBps : 10_000,
    borrowShareBps: kind === 'borrow-back' ? request.borrowShareBps : undefined,
  })
  // The debt the position takes on: the flash loan is carried over into the market's loan, on top
  // of what is paid out to the user.
  const borrowed = size.flash + size.borrowToUser
  const position = request.position ?? (await readLoopPosition(context.client, owner, ref))
  assertMarketTakes(size, ref, position)

  // Both quotes and the router parameters share this one deadline, so no leg outlives another.
  const deadline = BigInt(nowSecOf(context.io, position) + DEADLINE_SEC)
  const quote = (side: 'entry' | 'exit', amountIn: bigint) =>
    quoteSwapLeg(context, ref, position, { side, amountIn, slippageBps, deadline })
  const entry = await quote('entry', size.amountIn)
  // The floor for the purchase. It is also the collateral that the health check counts on, so a
  // fill at the worst accepted price still starts above the minimum.
  const minCollateral = afterSlippage(entry.amountOut, slippageBps)
  if (minCollateral === 0n) throw new PlanError('no-route', 'The entry quote returned nothing.')
  // Sells the expected amount, not the floor. Just 'no-route' is reworded as an impossible exit;
  // other errors pass through unchanged, so a failed quote service isn't mistaken for a position
  // nobody buys.
  const exit = await quote('exit', entry.amountOut).catch((error: unknown) => {
    throw isUserError(error, 'no-route')
      ? noExit('a position of this size could not be sold back right now (no exit route)')
      : error
  })
  const { back, lossBps } = judgeExit(size, exit.amountOut, position.debtDecimals, request.maxExitLossBps)
  // The last argument tells when two results agree: each must be at least 99% of the other. Health
  // 1.05 and 1.04 agree (104 >= 103.95), 1.05 and 1.03 don't (103 < 103.95). A missing health
  // counts as zero, so two loops without debt agree, but none agrees with a positive health.
  const healthFactor = await agreedPlan(
    context.client,
    async (client) => {
      // Read again through the client handed in, so the result doesn't lean on the position used
      // for the earlier checks, which the caller may have supplied.
      const seen = await readLoopPosition(client, owner, ref)
      const trade = { debt: entry.amountIn, collateral: entry.amountOut }
      const fair = await readOracleValues(client, ref, seen, trade)
      assertFairPrice(fair.collateral, fair.debt, ref.pt)
      // Stands after the price check on purpose: a deposit without a loan has no health to judge,
      // but its purchase must still be fairly priced.
      if (borrowed === 0n) return undefined
      const health = await healthAfter(client, ref, seen, minCollateral, borrowed)
      assertHealthy(health, request.minHealth)
      return health
    },
    (one = 0n, other = 0n) => one * 100n >= other * 99n && other * 100n >= one * 99n,
  )

  const params = {
    depositToken: ref.debtToken,
    depositAmount: deposit,
    feeBps: BigInt(feeBps),
    flashAmount: size.flash,
    borrowToUser: size.borrowToUser,
    entry: swapStepFromQuote(entry, minCollateral, 'entry'),
    minCollateral,
    unwrap: false,
    deadline,
  }
  const shared = { deauthorize: true, state: stateOf(position) }
  // An allowance equal to the deposit is enough. A smaller one that isn't zero takes two
  // approvals, first to zero and then anew.
  const approves = position.allowance < deposit
  // Euler needs the grant even when nothing is borrowed; Morpho needs it just for a loan. An
  // existing authorization is not asked for again.
  const grants = !position.authorized && (ref.adapter === 'euler' || borrowed > 0n)
  // The plan is as old as its older quote, hence the smaller of the two times in quotedAt.
  return {
    ...size,
    calls: [
      // Some tokens refuse to change an allowance that isn't zero.
      ...when(approves && position.allowance > 0n, approveCall(ref.debtToken, ref.router, 0n)),
      ...buildOpenCalls(
        owner,
        ref.adapter === 'morpho'
          ? { ...ref, ...shared, params: { market: ref.params, ...params } }
          : { ...ref, ...shared, params: { ...ref, ...params } },
      ),
    ],
    minCollateral,
    route: entry.venue,
    exitBack: back,
    exitLossBps: lossBps,
    healthFactor,
    setup: [...when<LendSetup>(approves, 'approve'), ...when(grants, grantOf(position))],
    debtDecimals: position.debtDecimals,
    collateralDecimals: position.collateralDecimals,
    isMore: position.collateral > 0n,
    quotedAt: Math.min(entry.at, exit.at),
    deadline,
  }
}

function assertMarketTakes(
  { deposit, flash, borrowToUser }: LoopSize,
  ref: LoopMarketRef,
  position: LoopPosition,
): void {
  const { walletDebt, flashLiquidity, borrowLiquidity, debtDecimals } = position
  if (position.paused)
    throw new PlanError(
      'paused',
      'New positions are paused on this router right now. Open positions can still be closed.',
    )
  // Holding exactly the deposit passes.
  if (walletDebt < deposit) {
    const [need, have] = [formatUnitsFixed(deposit, debtDecimals), formatUnitsFixed(walletDebt, debtDecimals)]
    throw new PlanError(
      'insufficient-balance',
      `Not enough balance: this needs ${need} and the account holds ${have}.`,
      { need, have },
    )
  }
  const only = (source: string, most: bigint) =>
    noLiquidity(
      most,
      debtDecimals,
      (max) => `${source} only ${max} right now. Try a smaller amount or lower leverage.`,
    )
  if (flash > flashLiquidity) throw only('The flash loan source holds', flashLiquidity)
  // The market has to lend both parts. With a flash loan of 200 and 50 paid out, the flash source
  // needs 200 but the market needs 250.
  if (flash + borrowToUser > borrowLiquidity) throw only('This market can lend', borrowLiquidity)
  // What follows concerns Euler accounts alone. Testing both values also narrows both types for
  // the compiler.
  if (position.adapter !== 'euler' || ref.adapter !== 'euler') return
  // An Euler account can owe to one controller vault at a time. No controller, or this loop's own
  // debt vault, is fine. The addresses are compared as plain strings, so both must use the same
  // letter case.
  if (position.controllers.some((controller) => controller !== ref.debtVault))
    throw new PlanError(
      'subaccount-busy',
      'The Euler sub-account reserved for this loop already borrows from another vault. Close that position first.',
    )
  if (position.ltvBorrowBps === 0) throw badMarket('the debt vault no longer accepts this collateral')
}

/**
 * Builds the error without throwing it, so callers must write the throw themselves.
 */
const noExit = (why: string) => new PlanError('exit-impossible', `Not opened: ${why}. Try a smaller amount.`)

/**
 * A loss equal to the limit passes: at the default, 300 bps is accepted and 301 refused. An absent
 * limit in the request falls back to the default here.
 */
function judgeExit(size: LoopSize, exitOut: bigint, decimals: number, limitBps = MAX_EXIT_LOSS_BPS) {
  const exit = checkExitLoss(size, exitOut)
  if (!exit) throw noExit('selling this position right now would not even repay its loan')
  if (exit.lossBps <= limitBps) return exit
  const [back, deposit] = [formatUnitsFixed(exit.back, decimals), formatUnitsFixed(size.deposit, decimals)]
  // Basis points to percent: a loss of 345 reads "3.45", and a limit of 300 reads "3".
  const [pct, max] = [(exit.lossBps / 100).toFixed(2), (limitBps / 100).toFixed(0)]
  throw new PlanError(
    'exit-too-costly',
    `Not opened: closing this position right away would return about ${back} of your ${deposit} (${pct}% lost to the exit price). The limit is ${max}%. Try a smaller amount or lower leverage.`,
    { back, deposit, pct, max },
  )
}

/**
 * Judges the whole position, old collateral and debt included, so adding to a risky loop is
 * measured by what results and not by the new part alone.
 */
async function healthAfter(
  client: EvmClient,
  ref: LoopMarketRef,
  position: LoopPosition,
  added: bigint,
  borrowed: bigint,
) {
  const debt = position.debt + borrowed
  if (position.adapter === 'morpho')
    return morphoHealth(position.collateral + added, debt, position.price, position.lltv)
  // The cast holds as long as position and ref belong to the same market, since Morpho has
  // returned above.
  const { collateralVault, debtToken } = ref as EulerRef
  // Euler collateral is held as vault shares, so the added tokens are converted before they are
  // summed.
  const shares = position.shares + (await previewOf(client, collateralVault, 'previewDeposit', added))
  const [collateralValue, debtValue] = await Promise.all([
    eulerValue(client, position, shares, collateralVault),
    eulerValue(client, position, debt, debtToken),
  ])
  // Multiplied out to avoid rounding in a division. With collateral worth 1,000 and a borrow limit
  // of 8,000 bps, a debt of 800 passes and 801 doesn't. This is the limit for new loans; the
  // health below uses the liquidation limit instead.
  if (collateralValue * BigInt(position.ltvBorrowBps) < debtValue * 10_000n)
    throw new PlanError(
      'over-limit',
      'This leverage is above what the market lets a new position borrow. Lower the leverage.',
    )
  return eulerPlanHealth(collateralValue, debtValue, position.ltvLiqBps)
}

function assertHealthy(health: bigint | undefined, least = MIN_HEALTH): void {
  // An unknown health is refused like a low one and shows as "?". Exactly the minimum passes.
  if (health !== undefined && health >= least) return
  const [hf, min] = [
    health === undefined ? '?' : formatUnitsFixed(health, 18, 3),
    formatUnitsFixed(least, 18),
  ]
  throw new PlanError(
    'thin-health',
    `Not opened: the position would start at health ${hf}, too close to liquidation (minimum ${min}). Lower the leverage.`,
    { hf, min },
  )
}
