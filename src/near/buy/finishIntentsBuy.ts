import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { getNearBalance } from '#chains/near/nearAccountReads.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { report, type Unsure } from '#lib/outcome.ts'
import { JobPausedError } from '#lib/runJob.ts'
import { isUserError, UserError } from '#lib/UserError.ts'
import { nearFigure } from '#near/figures.ts'
import { lookAgain } from '#near/lookAgain.ts'
import { recordNearSwap } from '#near/recordNearSwap.ts'
import type { NearSwapRoute } from '#near/swap/core/nearSwapRoute.ts'
import { executeNearSwap } from '#near/swap/engine/executeNearSwap.ts'
import { freeNearNeeded } from '#near/swap/engine/freeNearNeeded.ts'
import type { NearSwapDone, NearSwapOrder, NearSwapOutcome } from '#near/swap/engine/nearSwapOrder.ts'
import { quoteNearRoute } from '#near/swap/engine/quoteNearSwap.ts'

import { awaitDelivery } from './awaitDelivery.ts'
import { BUY_CLOSED, type BuyRun, closeBuy, closedError, type FinishOptions } from './buyRun.ts'
import { measureArrivedNear, scaledBuyLimit, slippageForLimit } from './core/buyMath.ts'
import { isOpenNearBuy, type NearBuyRecord, OPEN_STATUSES } from './core/nearBuyRecord.ts'
import { buyFlowT as t } from './flowTexts.ts'
import { nearBuys, runBuyExclusive, updateNearBuy } from './nearBuys.ts'
import { readNearFunds } from './readNearFunds.ts'

/** This run bought nothing. `why` says where the money is. */
export interface BuyStopped {
  readonly is: 'stopped'
  readonly why: string
  readonly canResume: boolean
}

export type BuyEnding = NearSwapDone | BuyStopped
export type BuyOutcome = BuyEnding | Unsure<BuyEnding>

/** Waits for the NEAR of a stored buy and swaps it, under the reviewed limit and at most once. Never throws. */
export async function finishIntentsBuy(options: FinishOptions, depositAddress: string): Promise<BuyOutcome> {
  try {
    return await runBuyExclusive(depositAddress, async () => {
      const record = await readOpenBuy(options.account.nearAddress, depositAddress)
      const run = { ...options, record }
      return swap(run, await prepareOrder(run))
    })
  } catch (error) {
    return { is: 'stopped', why: humanizeError(error), canResume: !isUserError(error, BUY_CLOSED) }
  }
}

async function readOpenBuy(accountId: string, depositAddress: string): Promise<NearBuyRecord> {
  const record = (await nearBuys(accountId).read()).find((one) => one.depositAddress === depositAddress)
  if (!record) throw closedError(t('notOnRecord'))
  if (!isOpenNearBuy(record)) throw closedError(t(record.status === 'buying' ? 'interrupted' : 'closed'))
  return record
}

async function prepareOrder(run: BuyRun): Promise<NearSwapOrder> {
  const { account, record, fetch, onProgress } = run
  const { minOutRaw, buyNear } = record
  if (!minOutRaw || !buyNear) throw await closeBuy(run, 'no reviewed limit on record', t('noLimit'))
  if (record.status !== 'arrived') {
    await awaitDelivery(run)
    await updateNearBuy(account.nearAddress, record.depositAddress, { status: 'arrived' }, OPEN_STATUSES)
  }
  report(onProgress, { doing: t('near.buy.delivered') })
  const { native, total } = await measureDelivery(run)
  report(onProgress, { doing: t('near.buy.pricing', record) })
  const route = await routeWithin(run, total, scaledBuyLimit(BigInt(minOutRaw), BigInt(buyNear), total))

  const order = { route, wrapFirst: native }
  const need = (await freeNearNeeded(account.nearAddress, order, fetch)).total
  const { available, spendableYocto } = await getNearBalance(account.nearAddress, fetch)
  if (!available) throw new UserError(t('balanceUnreadResume'))
  if (spendableYocto >= need) return order
  const note = "not enough NEAR left for the swap's network fee; the NEAR stayed on the account"
  throw await closeBuy(run, note, t('noFeeNear', { near: nearFigure(need - native, 3) }))
}

async function measureDelivery(run: BuyRun): Promise<{ native: bigint; total: bigint }> {
  const { account, record, fetch, pollMs = 2500 } = run
  const before = { spendable: BigInt(record.nearBefore), wnear: BigInt(record.wnearBefore) }
  let wasRead = false
  const arrived = await lookAgain(12, pollMs, async () => {
    const funds = await readNearFunds(account.nearAddress, fetch)
    wasRead = true
    const measured = measureArrivedNear(before, funds, BigInt(record.expectedYocto))
    return measured.total > 0n ? measured : undefined
  })
  if (arrived) return arrived
  if (!wasRead) throw new UserError(t('balanceUnreadResume'))
  throw await closeBuy(run, 'delivery not seen on the account', t('notShown'))
}

async function routeWithin(run: BuyRun, amountIn: bigint, limit: bigint): Promise<NearSwapRoute> {
  const { record, fetch } = run
  const quote = async (slippageBps: number) =>
    (await quoteNearRoute({ tokenIn: WRAP_NEAR, tokenOut: record.tokenId, amountIn, slippageBps }, fetch))
      ?.route
  const route = await quote(record.slippageBps)
  if (!route)
    throw await closeBuy(run, 'no pool would fill it; the NEAR stayed on the account', t('noPool', record))
  if (route.minAmountOut >= limit) return route
  const slippageBps = slippageForLimit(route.amountOut, limit, record.slippageBps)
  const tighter = slippageBps === undefined ? undefined : await quote(slippageBps)
  if (tighter && tighter.minAmountOut >= limit) return tighter
  throw await closeBuy(
    run,
    'the price moved past the limit; the NEAR stayed on the account',
    t('pastLimit', record),
  )
}

async function swap(run: BuyRun, order: NearSwapOrder): Promise<BuyOutcome> {
  const { record, signal, checkDeposit: _, ...signer } = run
  const update = updateNearBuy.bind(null, signer.account.nearAddress, record.depositAddress)
  signal?.throwIfAborted()
  await update({ status: 'buying' }, ['arrived'])
  report(signer.onProgress, { doing: t('near.buy.buying', record) })
  const beforeBroadcast = (buyTx: string) => update({ buyTx }, ['buying'])
  return settle(run, order, await executeNearSwap(signer, { ...order, beforeBroadcast }))
}

async function settle(run: BuyRun, order: NearSwapOrder, outcome: NearSwapOutcome): Promise<BuyOutcome> {
  const { account, record } = run
  if (outcome.is === 'unsure') {
    const checkStatus = async () => {
      const later = await outcome.checkStatus()
      const settled = later && (await settle(run, order, later))
      return settled?.is === 'unsure' ? undefined : settled
    }
    return { ...outcome, checkStatus }
  }
  if (outcome.is === 'done') {
    await markBought(account.nearAddress, record, outcome.hash).catch(console.error)
    return outcome
  }
  const patch = { status: 'failed', note: 'bought nothing; the NEAR stayed on the account' } as const
  await updateNearBuy(account.nearAddress, record.depositAddress, patch).catch(console.error)
  const why = joinSentences(
    outcome.is === 'partial' && outcome.leaves,
    !(outcome.error instanceof JobPausedError) && humanizeError(outcome.error),
    t(order.wrapFirst && outcome.is === 'partial' ? 'stayedWrapped' : 'stayed'),
  )
  return { is: 'stopped', why, canResume: false }
}

export async function markBought(accountId: string, record: NearBuyRecord, buyTx: string): Promise<void> {
  await recordNearSwap(buyTx, record.paid.split(' ').at(-1) ?? '', record.symbol)
  await updateNearBuy(accountId, record.depositAddress, { status: 'bought', buyTx })
}
