import type { Address } from 'viem'

import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import type { LoopMarket, LstRate } from '#defi/lending/loops/core/LoopMarket.ts'
import {
  readNeverlandPosition,
  revokeNeverlandApproval,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import {
  type NeverlandCloseMode,
  type NeverlandClosePlan,
  planNeverlandClose,
} from '#defi/lending/loops/plans/planNeverlandClose.ts'
import { type NeverlandOpenPlan, planNeverlandOpen } from '#defi/lending/loops/plans/planNeverlandOpen.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { UserError } from '#lib/UserError.ts'

import { type ChosenLoop, gasReserveMon, type LoopSequence } from './LoopSequence.ts'

const router = LOOP_ROUTERS.neverland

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
      monadReserve: !isPq,
    })
  },
  send: ({ calls, deposit, borrowToUser }) => ({
    calls,
    change: {
      marketId: market.id,
      opens: { deposited: displayNumber(deposit, 18), withdrawn: displayNumber(borrowToUser, 18) },
    },
  }),
  outlastsFailure: () => true,
})

export const neverlandClose = (
  owner: Address,
  market: LoopMarket,
  mode: NeverlandCloseMode,
  client = lendClient(),
): LoopSequence<NeverlandClosePlan> => ({
  plan: async () =>
    planNeverlandClose(client, {
      owner,
      market,
      mode,
      position: await readNeverlandPosition(client, owner, market),
    }),
  send: ({ calls }) => ({
    calls,
    leftoverCalls: () => revokeNeverlandApproval(client, owner, market),
    change: { marketId: market.id },
  }),
  // A failure revokes the approval, so a plan that counted on an older one is spent.
  outlastsFailure: ({ calls }) => calls[0]?.to !== router,
})
