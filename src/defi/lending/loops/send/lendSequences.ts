import type { Address } from 'viem'
import { givenBack } from '#chains/payments.ts'
import { getBalance } from 'viem/actions'

import { FeeShort } from '#app/i18n/FeeShort.ts'
import { when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { approveCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { LOOP_FEE_BPS } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { isLendOneClickClose, isLendOneClickOpen } from '#defi/lending/loops/core/oneClick.ts'
import { noAmount } from '#defi/lending/loops/core/plan/PlanError.ts'
import { borrowShareBpsOf, leverageBpsOf, toBaseUnits } from '#defi/lending/loops/core/plan/sizing.ts'
import { readLoopPosition, revokeLoopPermissions } from '#defi/lending/loops/markets/readLoopPosition.ts'
import { allowanceOf } from '#defi/lending/loops/markets/tokenReads.ts'
import { type CloseMode, type LoopClosePlan, planLoopClose } from '#defi/lending/loops/plans/planLoopClose.ts'
import { type LoopOpenPlan, planLoopOpen } from '#defi/lending/loops/plans/planLoopOpen.ts'
import { type LoopRepayPlan, planLoopRepay } from '#defi/lending/loops/plans/planLoopRepay.ts'
import { readOpenedAt } from '#defi/lending/loops/positions/loopRecords.ts'
import { lendLoopRef } from '#defi/lending/loops/positions/readLoopPositions.ts'
import type { LoopContext } from '#defi/lending/loops/quotes/quoteSwapLeg.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { lendChain, lendClient } from '#defi/lending/markets/lendChain.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { type ChosenLoop, fell, gasReserveMon, isPlanStale, type LoopSequence } from './LoopSequence.ts'

const LEND_GAS_PAD_BPS = 13_000
/** Room for the interest that a trial doesn't see, as `ACCRUAL_GAS`. */
const REPAY_GAS_PAD_BPS = 15_000

/** `isPq` when the post-quantum account holds the loop. */
export const loopContext = (isPq = false): LoopContext => ({
  client: lendClient(),
  io: { fetch: serviceFetch.route },
  isPq,
})

export const lendOpen = (
  owner: Address,
  chosen: ChosenLoop,
  context = loopContext(),
): LoopSequence<LoopOpenPlan> => ({
  plan: () => planLendOpen(context, owner, chosen),
  requote: {
    isStale: isPlanStale,
    isWorse: (fresh, old) =>
      fell(fresh.minCollateral, old.minCollateral) || fresh.exitLossBps > old.exitLossBps + 10,
  },
  send: ({ calls, deposit, borrowToUser, debtDecimals, isMore }) => ({
    calls,
    terms: { gives: [{ token: chosen.market.debt.address, atMost: deposit - borrowToUser }], gets: [] },
    pays: { coin: chosen.market.debt, amount: displayNumber(deposit, debtDecimals) },
    ...withCleanup(context, owner, chosen.market),
    change: {
      marketId: chosen.market.id,
      opens: {
        deposited: displayNumber(deposit, debtDecimals),
        withdrawn: displayNumber(borrowToUser, debtDecimals),
        isMore,
      },
    },
  }),
})

export const lendClose = (
  owner: Address,
  market: LoopMarket,
  mode: CloseMode,
  context = loopContext(),
): LoopSequence<LoopClosePlan> => ({
  plan: async () => {
    if (!isLendOneClickClose(market)) throw new UserError(t('err.closeNotYet'))
    await checkGasReserve(context, owner)
    return planLoopClose(context, {
      owner,
      ref: lendLoopRef(market),
      mode,
      openedAtSec: readOpenedAt(owner, market.id),
    })
  },
  requote: {
    isStale: isPlanStale,
    isWorse: (fresh, old) => fell(fresh.minBack, old.minBack) || fell(fresh.kept, old.kept),
  },
  send: ({ calls, minBack, kept }) => ({
    calls,
    terms: {
      gives: [],
      gets: [
        { token: market.debt.address, to: owner, atLeast: minBack },
        { token: market.collateral.address, to: owner, atLeast: kept },
      ],
    },
    pays: givenBack('', market.debt, market.collateral),
    ...withCleanup(context, owner, market),
    change: { marketId: market.id },
  }),
})

export const lendRepay = (
  owner: Address,
  market: LoopMarket,
  context = loopContext(),
): LoopSequence<LoopRepayPlan> => ({
  plan: () =>
    planLoopRepay(context, { owner, ref: lendLoopRef(market), gasReserveMon: gasReserveMon(context.isPq) }),
  requote: {
    isStale: isPlanStale,
    isWorse: (fresh, old) => fell(old.repaid, fresh.repaid),
  },
  send: ({ calls, main, repaid, debtDecimals }) => {
    const { debtToken } = lendLoopRef(market)
    const amount = displayNumber(repaid, debtDecimals)
    return {
      calls,
      main,
      terms: { gives: [{ token: debtToken, atMost: repaid }], gets: [] },
      pays: { coin: market.debt, amount, use: 'repay' },
      gasPadBps: REPAY_GAS_PAD_BPS,
      leftoverCalls: async () =>
        when(
          (await allowanceOf(context.client, debtToken, owner, main.to)) > 0n,
          approveCall(debtToken, main.to, 0n),
        ),
      change: { marketId: market.id, opens: { deposited: amount, withdrawn: 0, isMore: true } },
    }
  },
})

const withCleanup = ({ client }: LoopContext, owner: Address, market: LoopMarket) => ({
  gasPadBps: LEND_GAS_PAD_BPS,
  leftoverCalls: () => revokeLoopPermissions(client, owner, lendLoopRef(market)),
})

async function planLendOpen(
  context: LoopContext,
  owner: Address,
  { market, kind, equity, leverage, borrowShare }: ChosenLoop,
) {
  if (!isLendOneClickOpen(market, kind)) throw new UserError(t('err.notYet'))
  if (!(equity > 0)) throw noAmount()
  const ref = lendLoopRef(market)
  const [position] = await Promise.all([
    readLoopPosition(context.client, owner, ref),
    checkGasReserve(context, owner),
  ])
  return planLoopOpen(context, {
    owner,
    ref,
    kind,
    position,
    deposit: toBaseUnits(equity, position.debtDecimals),
    feeBps: LOOP_FEE_BPS[kind],
    leverageBps: leverageBpsOf(leverage),
    borrowShareBps: borrowShare && borrowShareBpsOf(borrowShare, market.ltv),
  })
}

async function checkGasReserve({ client, isPq }: LoopContext, address: Address): Promise<void> {
  const missing = toBaseUnits(gasReserveMon(isPq), 18) - (await getBalance(client, { address }))
  if (missing > 0n) throw new FeeShort(lendChain(), missing, !isPq)
}
