import { type Address, maxUint256 as ALL } from 'viem'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { buildCloseCalls } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { curveStep, noSwap } from '#defi/lending/loops/core/calls/swapSteps.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { curveCoinOf } from '#defi/lending/loops/core/oneClick.ts'
import { afterSlippage, SLIPPAGE_BPS } from '#defi/lending/loops/core/plan/sizing.ts'
import {
  curveQuote,
  neverlandParams,
  type NeverlandPosition,
} from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { UserError } from '#lib/UserError.ts'

import { neverlandDeadline } from './planNeverlandOpen.ts'

const SIZING_ROUNDS = 6

export type NeverlandCloseMode = 'instant-all-mon' | 'repay-keep-lst'

export interface NeverlandClosePlan {
  readonly calls: readonly LoopCall[]
  readonly mode: NeverlandCloseMode
  readonly minMon: bigint
  readonly lstKept: bigint
}

export async function planNeverlandClose(
  client: EvmClient,
  {
    owner,
    market,
    mode,
    position,
  }: { owner: Address; market: LoopMarket; mode: NeverlandCloseMode; position: NeverlandPosition },
): Promise<NeverlandClosePlan> {
  const { collateral: held, debt: owed } = position
  if (held === 0n) throw new UserError(t('err.noPosition'))
  const { aToken, collateral, debt } = neverlandParams(market)
  const coin = curveCoinOf(market)
  const quote = (amount: bigint) => curveQuote(client, coin, 0, amount)
  const cover = owed + owed / 2_000n + 1n

  let sale = { exit: noSwap(), minMon: 0n, lstKept: held }
  if (mode === 'instant-all-mon') {
    const least = afterSlippage(await quote(held))
    if (least <= cover) throw new UserError(t('err.saleShort'))
    sale = { exit: curveStep(coin, 0, least), minMon: least - cover, lstKept: 0n }
  } else if (owed > 0n) {
    const sold = await sizeRepayment(held, cover, quote)
    sale = { exit: curveStep(coin, 0, cover, sold), minMon: 0n, lstKept: held - sold }
  }
  const { exit, ...figures } = sale
  const calls = buildCloseCalls(owner, {
    adapter: 'neverland',
    router: LOOP_ROUTERS.neverland,
    aToken,
    aTokenAllowance: ALL,
    deauthorize: true,
    state: { allowance: position.aTokenAllowance },
    params: {
      collateral,
      debtAsset: debt,
      repayAmount: ALL,
      withdrawAmount: ALL,
      exit,
      minHealthFactor: 0n,
      unwrap: true,
      deadline: neverlandDeadline(),
    },
  })
  return { calls, mode, ...figures }
}

async function sizeRepayment(held: bigint, cover: bigint, quote: (amount: bigint) => Promise<bigint>) {
  const all = await quote(held)
  if (all === 0n) throw new UserError(t('err.noPoolPrice'))
  let sold = (held * cover * BigInt(10_020 + SLIPPAGE_BPS)) / (all * 10_000n) + 1n
  for (let round = 0; round < SIZING_ROUNDS; round++) {
    if (sold >= held) throw new UserError(t('err.stakeShort'))
    if (afterSlippage(await quote(sold)) >= cover) return sold
    sold += sold / 100n
  }
  throw new UserError(t('err.sizing'))
}
