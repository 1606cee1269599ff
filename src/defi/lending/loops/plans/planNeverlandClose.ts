import { type Address, maxUint256 as ALL } from 'viem'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { buildCloseCalls } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { curveStep, noSwap } from '#defi/lending/loops/core/calls/swapSteps.ts'
import { monText } from '#defi/lending/loops/core/figureTexts.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { curveCoinOf } from '#defi/lending/loops/core/oneClick.ts'
import { priceGapBps } from '#defi/lending/loops/core/plan/fairPrice.ts'
import { leastRepayment } from '#defi/lending/loops/core/plan/neverlandAccount.ts'
import { afterSlippage, SLIPPAGE_BPS } from '#defi/lending/loops/core/plan/sizing.ts'
import { curveQuote, neverlandParams } from '#defi/lending/loops/markets/readNeverlandPosition.ts'
import type { NeverlandLoop } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { UserError } from '#lib/UserError.ts'

import { neverlandDeadline } from './planNeverlandOpen.ts'

const SIZING_ROUNDS = 6
/** What the account's other loops keep, if this one can pay for it. */
const SOUND_HEALTH_BPS = 10_300n
const LEAST_HEALTH_BPS = 10_010n

export type NeverlandCloseMode = 'instant-all-mon' | 'repay-keep-lst'

export interface NeverlandClosePlan {
  readonly calls: readonly LoopCall[]
  readonly mode: NeverlandCloseMode
  readonly minMon: bigint
  readonly lstKept: bigint
  /** What the sale should bring beyond the repayment. */
  readonly monBack: bigint
  /** What is repaid of the account's debt; the rest stays with its other loops. */
  readonly repaid: bigint
  readonly priceGapBps: number
  readonly quotedAt: number
}

/** Sells one loop's collateral, or what repays its share of the debt. */
export async function planNeverlandClose(
  client: EvmClient,
  {
    owner,
    market,
    mode,
    position,
  }: { owner: Address; market: LoopMarket; mode: NeverlandCloseMode; position: NeverlandLoop },
): Promise<NeverlandClosePlan> {
  const { collateral: held, prices, isPriced } = position
  if (held === 0n) throw new UserError(t('err.noPosition'))
  const { aToken, collateral, debt } = neverlandParams(market)
  const coin = curveCoinOf(market)
  const quote = (amount: bigint) => curveQuote(client, coin, 0, amount)
  const out = await quote(held)
  const repaid = repaymentOf(position, afterSlippage(out))
  const cover = coverOf(repaid)

  let sale = { exit: noSwap(), minMon: 0n, lstKept: held, monBack: 0n }
  if (mode === 'instant-all-mon') {
    const least = afterSlippage(out)
    if (least <= cover) throw saleShort(position, least)
    sale = { exit: curveStep(coin, 0, least), minMon: least - cover, lstKept: 0n, monBack: out - cover }
  } else if (repaid > 0n) {
    if (afterSlippage(out) <= cover) throw saleShort(position, afterSlippage(out))
    const { sold, brings } = await sizeRepayment(held, out, cover, quote)
    sale = {
      exit: curveStep(coin, 0, cover, sold),
      minMon: 0n,
      lstKept: held - sold,
      monBack: brings - cover,
    }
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
      repayAmount: repaid === position.debt ? ALL : repaid,
      withdrawAmount: ALL,
      exit,
      minHealthFactor: 0n,
      unwrap: true,
      deadline: neverlandDeadline(position),
    },
  })
  const gap = isPriced ? priceGapBps(out, (held * prices.collateral) / prices.debt) : 0
  return { calls, mode, ...figures, repaid, priceGapBps: gap, quotedAt: Date.now() }
}

/** Interest runs on until the block, and the flash loan may cost a little. */
const coverOf = (repaid: bigint) => (repaid === 0n ? 0n : repaid + repaid / 2_000n + 1n)

/**
 * The loop's own share, more if the account's other loops would be left unsound, and never more than it can pay: then they
 * carry the rest.
 */
function repaymentOf(position: NeverlandLoop, proceeds: bigint): bigint {
  const wanted = max(position.share, neededFor(position, SOUND_HEALTH_BPS))
  const most = mostRepaid(proceeds)
  if (wanted <= most) return wanted
  return neededFor(position, LEAST_HEALTH_BPS) <= most ? most : wanted
}

/** Without a price the pool lets collateral go only when nothing is owed. */
const neededFor = (position: NeverlandLoop, healthBps: bigint): bigint =>
  position.isPriced ? min(leastRepayment(position, healthBps), position.debt) : position.debt

/** The most that a sale repays, flash loan and all. */
const mostRepaid = (proceeds: bigint) => (proceeds > 2n ? ((proceeds - 2n) * 2_000n) / 2_001n : 0n)

/** What has to be repaid otherwise before the sale can close the loop, with some room for the price to move on. */
export function shortageOf(position: NeverlandLoop, proceeds: bigint): bigint {
  const short = neededFor(position, LEAST_HEALTH_BPS) - mostRepaid(proceeds)
  return short > 0n ? min(short + proceeds / 200n, position.debt) : 0n
}

const saleShort = (position: NeverlandLoop, proceeds: bigint) =>
  new UserError(t('err.saleShort', { short: monText(shortageOf(position, proceeds)), sym: 'MON' }), {
    code: 'sale-short',
  })

const min = (a: bigint, b: bigint) => (a < b ? a : b)
const max = (a: bigint, b: bigint) => (a > b ? a : b)

async function sizeRepayment(
  held: bigint,
  all: bigint,
  cover: bigint,
  quote: (amount: bigint) => Promise<bigint>,
) {
  if (all === 0n) throw new UserError(t('err.noPoolPrice'))
  let sold = (held * cover * BigInt(10_020 + SLIPPAGE_BPS)) / (all * 10_000n) + 1n
  for (let round = 0; round < SIZING_ROUNDS; round++) {
    if (sold >= held) throw new UserError(t('err.stakeShort', { sym: 'MON' }))
    const brings = await quote(sold)
    if (afterSlippage(brings) >= cover) return { sold, brings }
    sold += sold / 100n
  }
  throw new UserError(t('err.sizing'))
}
