import type { Address } from 'viem'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { givenBack } from '#chains/payments.ts'
import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { approveCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { allowanceOf } from '#defi/lending/loops/markets/tokenReads.ts'
import type { LoopMarket, LstRate } from '#defi/lending/loops/core/LoopMarket.ts'
import { isSame } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import {
  neverlandParams,
  readNeverlandPosition,
  revokeNeverlandPermissions,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { agreedPlan } from '#defi/lending/loops/plans/agreedPlan.ts'
import {
  type NeverlandCloseMode,
  type NeverlandClosePlan,
  planNeverlandClose,
} from '#defi/lending/loops/plans/planNeverlandClose.ts'
import { type NeverlandOpenPlan, planNeverlandOpen } from '#defi/lending/loops/plans/planNeverlandOpen.ts'
import { readNeverlandLoops } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { type NeverlandRepayPlan, planNeverlandRepay } from '#defi/lending/loops/plans/planNeverlandRepay.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { UserError } from '#lib/UserError.ts'

import { type ChosenLoop, fell, gasReserveMon, isPlanStale, type LoopSequence } from './LoopSequence.ts'

export const neverlandOpen = (
  owner: Address,
  { equity: equityMon, market, ...chosen }: ChosenLoop,
  lsts: readonly LstRate[],
  client = lendClient(),
  isPq = false,
): LoopSequence<NeverlandOpenPlan> => ({
  plan: async () => {
    const lstRate = lsts.find(({ symbol }) => symbol === market.collateral.symbol)?.rate
    if (lstRate === undefined) throw new UserError(t('err.noRate'))
    const position = await readNeverlandPosition(client, owner, market)
    return planNeverlandOpen(client, {
      ...chosen,
      owner,
      market,
      equityMon,
      lstRate,
      position,
      gasReserveMon: gasReserveMon(isPq),
    })
  },
  requote: {
    isStale: isPlanStale,
    isWorse: (fresh, old) =>
      fell(fresh.minCollateral, old.minCollateral) ||
      (fresh.exit?.lossBps ?? 0) > (old.exit?.lossBps ?? 0) + 10,
  },
  send: ({ calls, deposit, flash, borrowToUser, minCollateral, isMore }) => ({
    calls,
    terms: {
      gives: [{ token: 'native', atMost: deposit - borrowToUser }],
      gets: [{ token: neverlandParams(market).aToken, to: owner, atLeast: minCollateral - ROUNDING }],
    },
    pays: { coin: { address: 'native', symbol: 'MON' }, amount: displayNumber(deposit, 18) },
    leftoverCalls: async () =>
      revokeNeverlandPermissions(neverlandParams(market), await readNeverlandPosition(client, owner, market)),
    change: {
      marketId: market.id,
      opens: {
        deposited: displayNumber(deposit, 18),
        withdrawn: displayNumber(borrowToUser, 18),
        borrowed: displayNumber(flash + borrowToUser, 18),
        isMore,
      },
    },
  }),
})

async function readLoop(owner: Address, market: LoopMarket, client: EvmClient) {
  const loops = await readNeverlandLoops(owner, [market], client)
  const loop = loops.find(({ market: { collateral } }) =>
    isSame(collateral.address, market.collateral.address),
  )
  if (!loop) throw new UserError(t('err.noPosition'))
  return loop
}

export const neverlandClose = (
  owner: Address,
  market: LoopMarket,
  mode: NeverlandCloseMode,
  client = lendClient(),
): LoopSequence<NeverlandClosePlan> => {
  const { address } = market.collateral
  return {
    plan: () =>
      agreedPlan(
        client,
        async (node) => planNeverlandClose(node, { owner, mode, ...(await readLoop(owner, market, node)) }),
        isSameClose,
      ),
    requote: {
      isStale: isPlanStale,
      isWorse: (fresh, old) => fell(fresh.minMon, old.minMon) || fell(fresh.lstKept, old.lstKept),
    },
    send: ({ calls, minMon, lstKept }) => ({
      calls,
      terms: {
        gives: [],
        gets: [
          { token: 'native', to: owner, atLeast: minMon },
          { token: address, to: owner, atLeast: lstKept - ROUNDING },
        ],
      },
      pays: givenBack('', { address: 'native', symbol: 'MON' }, market.collateral),
      leftoverCalls: async () => {
        const { market: held, position } = await readLoop(owner, market, client)
        return revokeNeverlandPermissions(neverlandParams(held), position)
      },
      change: { marketId: market.id },
    }),
  }
}

export const neverlandRepay = (
  owner: Address,
  market: LoopMarket,
  client = lendClient(),
  isPq = false,
): LoopSequence<NeverlandRepayPlan> => ({
  plan: async () =>
    planNeverlandRepay(client, {
      owner,
      gasReserveMon: gasReserveMon(isPq),
      ...(await readLoop(owner, market, client)),
    }),
  requote: {
    isStale: isPlanStale,
    isWorse: (fresh, old) => fell(old.repaid, fresh.repaid),
  },
  send: ({ calls, main, repaid }) => ({
    calls,
    main,
    terms: { gives: [{ token: WMON, atMost: repaid }], gets: [] },
    pays: { coin: { address: 'native', symbol: 'MON' }, amount: displayNumber(repaid, 18), use: 'repay' },
    leftoverCalls: async () =>
      when(
        (await allowanceOf(client, WMON, owner, NEVERLAND_POOL)) > 0n,
        approveCall(WMON, NEVERLAND_POOL, 0n),
      ),
    change: {
      marketId: market.id,
      opens: {
        deposited: displayNumber(repaid, 18),
        withdrawn: 0,
        borrowed: -displayNumber(repaid, 18),
        isMore: true,
      },
    },
  }),
})

/** Within a hundredth: nodes may be some blocks apart. */
function isSameClose(one: NeverlandClosePlan, other: NeverlandClosePlan): boolean {
  const isNear = (a: bigint, b: bigint) => a * 100n >= b * 99n && b * 100n >= a * 99n
  return (
    isNear(one.minMon, other.minMon) &&
    isNear(one.lstKept, other.lstKept) &&
    isNear(one.repaid, other.repaid) &&
    String(one.calls.map(({ to }) => to)) === String(other.calls.map(({ to }) => to))
  )
}

const { WMON, NEVERLAND_POOL } = LOOP_CONTRACTS

/** An aToken's balance is rounded at every transfer. */
const ROUNDING = 3n
