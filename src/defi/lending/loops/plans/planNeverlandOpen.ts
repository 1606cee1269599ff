/*
 * Plans the opening of a Neverland loop that is paid for in MON. It sizes the loan, then compares
 * buying the collateral on Curve with minting it and takes whichever gives more. The caller
 * supplies the position and the mint rate; the only reads made here are the two Curve quotes.
 * Health is worked out for the whole account, from the least collateral the entry may bring, and a
 * share of that figure goes into the call as the router's own floor. The deadline helper is also
 * used for closing, so both directions get the same time limit.
 */
import { type Address, parseEther } from 'viem'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { buildOpenCalls, when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { curveStep, mintLstStep } from '#defi/lending/loops/core/calls/swapSteps.ts'
import { isLeveraged, LOOP_FEE_BPS, type LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { canOneClickOpen, curveCoinOf } from '#defi/lending/loops/core/oneClick.ts'
import { assertFairPrice } from '#defi/lending/loops/core/plan/fairPrice.ts'
import { healthAfterOpening } from '#defi/lending/loops/core/plan/neverlandAccount.ts'
import { noAmount, PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import {
  afterSlippage,
  borrowShareBpsOf,
  DEADLINE_SEC,
  exitLoss,
  leverageBpsOf,
  type LoopSize,
  sizeLoop,
} from '#defi/lending/loops/core/plan/sizing.ts'
import {
  curveQuote,
  neverlandParams,
  type NeverlandPosition,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { DUST_WEI } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { UserError } from '#lib/UserError.ts'

import { assertMon } from './assertMon.ts'
import { nowSecOf } from './lendPlans.ts'

/**
 * A plain number, unlike the 18-decimal bigint used for Morpho and Euler loops.
 */
const LEAST_HEALTH = 1.01

interface OpenRequest {
  readonly owner: Address
  readonly market: LoopMarket
  readonly kind: LoopKind
  readonly equityMon: number
  readonly leverage: number
  readonly borrowShare?: number | undefined
  /**
   * MON per unit of the collateral token: amounts of MON are divided by it to get what a mint
   * gives.
   */
  readonly lstRate: number
  readonly position: NeverlandPosition
  readonly gasReserveMon: number
}

export interface NeverlandOpenPlan extends LoopSize {
  readonly calls: readonly LoopCall[]
  readonly minCollateral: bigint
  readonly route: 'curve' | 'mint'
  readonly setup: readonly ('emode' | 'delegation')[]
  /** The health of the whole account on Neverland. Missing when nothing is borrowed. */
  readonly health: number | undefined
  /** What closing at once would return and lose, where the pool says so. */
  readonly exit: ReturnType<typeof exitLoss> | undefined
  /** Adds to a position that was there. */
  readonly isMore: boolean
  readonly quotedAt: number
}

export const neverlandDeadline = (position: NeverlandPosition): bigint =>
  BigInt(nowSecOf({}, position) + DEADLINE_SEC)

/**
 * Fixed decimals keep small numbers out of exponent notation and round the rest: 1.23456789 with 6
 * decimals becomes 1.234568 before it is scaled by 10^18.
 */
const weiOf = (amount: number, decimals: number) => parseEther(amount.toFixed(decimals))

export async function planNeverlandOpen(client: EvmClient, request: OpenRequest): Promise<NeverlandOpenPlan> {
  const { owner, market, kind, equityMon, lstRate, position } = request
  if (!canOneClickOpen(market, kind)) throw new UserError(t('err.notYet'))
  // Written as a negated "greater than", so NaN is refused along with zero and negative numbers.
  // The rate is a divisor further down.
  if (!(equityMon > 0 && lstRate > 0)) throw noAmount()
  const { pool, variableDebtToken, collateral, debt, eMode } = neverlandParams(market)
  const feeBps = LOOP_FEE_BPS[kind]
  // Without leverage the factor is 1, and a missing borrow share counts as 0, so such a request
  // pays nothing out to the user.
  const size = sizeLoop({
    deposit: weiOf(equityMon, 6),
    feeBps,
    leverageBps: leverageBpsOf(isLeveraged(kind) ? request.leverage : 1),
    borrowShareBps: kind === 'borrow-back' ? borrowShareBpsOf(request.borrowShare ?? 0, market.ltv) : 0,
  })
  assertMon(position.mon, size.deposit, request.gasReserveMon)

  const coin = curveCoinOf(market)
  // Scaled up by 10^18 before dividing, because the rate is in wei too: 10.5 MON at a rate of 1.05
  // mints 10.
  const minted = (size.amountIn * 10n ** 18n) / weiOf(lstRate, 12)
  // A failed quote counts as zero, which makes minting the route instead of stopping the plan.
  // Equal amounts also go to minting.
  const bought = await curveQuote(client, 0, coin, size.amountIn).catch(() => 0n)
  const buys = bought > minted
  const expected = buys ? bought : minted
  const minCollateral = afterSlippage(expected)
  // The same amount sold back into the pool. A failure here doesn't block the opening; it just
  // leaves the plan without exit figures.
  const sold = await curveQuote(client, coin, 0, expected).catch(() => undefined)
  const borrowed = size.flash + size.borrowToUser
  const { prices } = position
  // The MON spent is converted into collateral at the position's prices, so both sides are in the
  // same unit. With prices of 1 and 1.05, spending 105 should bring about 100.
  assertFairPrice(expected, (size.amountIn * prices.debt) / prices.collateral)
  // Counts the floor and not the expected amount, so the health shown is that of the worst fill
  // accepted.
  const bet = { collateral: minCollateral, debt: borrowed, lltv: market.lltv }
  const health = borrowed > 0n ? healthAfterOpening(position, bet) : undefined
  // With nothing borrowed, the health floor passed to the router is zero, as there is no debt to
  // measure it against.
  const calls = buildOpenCalls(owner, {
    adapter: 'neverland',
    router: LOOP_ROUTERS.neverland,
    pool,
    variableDebtToken,
    native: true,
    // An opening uses up exactly what it delegates, but not what an earlier one has left.
    deauthorize: position.delegation > borrowed,
    state: position,
    params: {
      collateral,
      debtAsset: debt,
      depositToken: debt,
      depositAmount: size.deposit,
      feeBps: BigInt(feeBps),
      flashAmount: size.flash,
      borrowToUser: size.borrowToUser,
      entry: buys ? curveStep(0, coin, minCollateral) : mintLstStep(minCollateral),
      minCollateral,
      eMode,
      minHealthFactor: health === undefined ? 0n : leastHealthOf(health),
      unwrap: true,
      deadline: neverlandDeadline(position),
    },
  })
  // A market with eMode 0 never asks for a switch. A delegation equal to the loan is enough.
  const setup = [
    ...when(eMode !== 0 && eMode !== position.eMode, 'emode' as const),
    ...when(position.delegation < borrowed, 'delegation' as const),
  ]
  // Collateral up to the dust limit doesn't count as an existing position, so leftovers don't turn
  // a new loop into an addition.
  return {
    ...size,
    calls,
    minCollateral,
    route: buys ? 'curve' : 'mint',
    setup,
    health,
    exit: sold === undefined ? undefined : exitLoss(size, sold),
    isMore: position.collateral > DUST_WEI,
    quotedAt: Date.now(),
  }
}

/** The router sees the whole account, in which a riskier loop may already stand. */
function leastHealthOf(health: number): bigint {
  // Leaves 3% for prices to move before the call runs, but never goes below the minimum. Health
  // 1.2 gives a floor of 1.164; health 1.03 would give 0.9991, so 1.01 is used.
  if (health >= LEAST_HEALTH) return weiOf(Math.max(LEAST_HEALTH, 0.97 * health), 6)
  const [hf, min] = [health.toFixed(3), String(LEAST_HEALTH)]
  throw new PlanError(
    'thin-health',
    `Not opened: the position would start at health ${hf}, too close to liquidation (minimum ${min}). Lower the leverage.`,
    { hf, min },
  )
}
