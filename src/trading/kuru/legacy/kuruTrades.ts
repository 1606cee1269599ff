/*
 * Places and cancels limit orders on the legacy book and withdraws from its margin account. An
 * order is converted to book units and checked, then compared with the margin and wallet balances,
 * so that only the missing part is deposited ahead of it. Each action becomes a list of steps for
 * runKuruJob, whose callback turns the last receipt into the result. The service fee is taken in
 * that callback, after the order has landed.
 */
import { encodeFunctionData } from 'viem'

import { FEE_BPS, feeOf } from '#core/chains/fees.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { randomId } from '#lib/randomId.ts'
import { KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'
import { fromBookSize2 } from '#portfolio/kuru/core/kuru2Units.ts'
import { refuseOutOfRange } from '#trading/kuru/current/checkOrder2.ts'
import {
  type KuruResult,
  type KuruTrader,
  ownerOf,
  payoutOf,
  runKuruJob,
  takeKuruFee,
  topUpSteps,
} from '#trading/kuru/kuruJob.ts'
import { inFlightOrder } from '#trading/kuru/ledgers/inFlight.ts'
import { closeKuruOrders } from '#trading/kuru/ledgers/kuruLedger.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'
import { walletBalanceRaw } from '#trading/kuru/walletBalanceRaw.ts'

import { KURU_MARGIN_ABI, KURU_MARKET_ABI as abi } from './kuruAbi.ts'
import {
  KURU_MARGIN_ACCOUNT,
  type KuruMarket,
  kuruOrderNeed,
  kuruPriceToBook,
  type KuruReceipt,
  kuruSideToken,
  kuruSizeToBook,
  parseKuruReceipt,
} from './kuruProtocol.ts'
import { kuruMarginBalance } from './kuruReads.ts'

interface LimitOrder {
  readonly market: KuruMarket
  readonly isBuy: boolean
  /** Display values. */
  readonly price: string | number
  readonly size: string | number
}

export interface KuruLimitOrder extends LimitOrder, KuruTrader {
  readonly postOnly: boolean
}

/** The order in book units, and the atoms of the token that it locks. Throws the sentence for one that the book would refuse. */
export function checkKuruOrder({ market, isBuy, ...typed }: LimitOrder) {
  const { params, base } = market
  const price = kuruPriceToBook(typed.price, params)
  const size = kuruSizeToBook(typed.size, params)
  // The checks run on book units, after rounding, because those are what the contract gets.
  refuseOutOfRange(price, size)
  const limit = (units: bigint) => numToPlain(fromBookSize2(units, params))
  if (size < params.minSize) throw new UserError(t('minSize', { minimum: limit(params.minSize), base }))
  if (params.maxSize > 0n && size > params.maxSize)
    throw new UserError(t('maxSize', { maximum: limit(params.maxSize), base }))
  const { asset, amount } = kuruOrderNeed(isBuy, price, size, params)
  // A buy locks the quote token and a sell the base token, so token, decimals and symbol here
  // describe what has to be paid in.
  return { price, size, need: amount, ...kuruSideToken(market, asset) }
}

/**
 * The service fee is on all that the order locks, whether or not it fills. Throws only before anything is
 * signed.
 */
export async function placeKuruLimit(asked: KuruLimitOrder): Promise<KuruResult<KuruReceipt>> {
  const order = { ...asked, job: randomId() }
  const { market, isBuy, postOnly } = order
  const owner = ownerOf(order)
  const { price, size, need, token, decimals, symbol } = checkKuruOrder(order)
  const [margin, wallet] = await Promise.all([
    kuruMarginBalance(owner, token),
    walletBalanceRaw(owner, token),
  ])
  // Margin left from earlier orders is used first: a need of 1,000,000 with 400,000 in margin
  // leaves a shortfall of 600,000.
  const shortfall = need > margin ? need - margin : 0n
  // The fee is paid from the wallet in the same token, so it is set aside even when the margin
  // covers the whole order. The result is negative too when the wallet can't cover the shortfall
  // itself.
  const spare = wallet - shortfall - feeOf(need)
  if (spare < 0n) {
    const fee = numToPlain(Number(displayNumber(feeOf(need), decimals).toPrecision(3)))
    throw new UserError(t('keepFee', { fee, symbol, pct: FEE_BPS / 100 }))
  }
  // 0.05 % on top covers the book's rounding, as far as the wallet has it.
  const slack = shortfall / 2000n
  // For a shortfall of 600,000 the slack is 300. With 5,000 to spare the deposit is 600,300; with
  // only 200 to spare it is 600,200, so the fee stays in the wallet.
  const deposit = shortfall + (slack < spare ? slack : spare)
  const data = encodeFunctionData({
    abi,
    functionName: isBuy ? 'addBuyOrder' : 'addSellOrder',
    args: [Number(price), size, postOnly],
  })
  // The deposit has to come before the order, which locks its funds out of the margin account.
  const steps = [
    ...topUpSteps({ token, symbol, decimals }, deposit, marginDepositCall(owner, token, deposit)),
    {
      label: t('buildingLimitOrder'),
      call: { to: market.address, data },
      track: inFlightOrder('legacy', market, postOnly),
    },
  ]
  return runKuruJob(order, steps, async (last, isLate) => {
    // A job that finishes late is charged no fee.
    const taken = await takeKuruFee(order, token, isLate ? 0n : need)
    // The order already stands at this point, so a failed fee transfer is only logged and the
    // receipt is still returned.
    if (!taken.ok) console.warn('[zelvar fee] kuru v1 limit order: fee transfer failed')
    return parseKuruReceipt(last.receipt.transactionHash, market.address, last.receipt.logs)
  })
}

function marginDepositCall(owner: Hex, token: Hex, amount: bigint) {
  const data = encodeFunctionData({
    abi: KURU_MARGIN_ABI,
    functionName: 'deposit',
    args: [owner, token, amount],
  })
  // The native coin travels as the call's value; for any other token the value has to be 0 and the
  // amount is only in the arguments.
  return { to: KURU_MARGIN_ACCOUNT, data, value: token === KURU2_NATIVE ? amount : 0n }
}

export function cancelKuruOrders(
  trader: KuruTrader,
  { id, address }: KuruMarket,
  orderIds: readonly bigint[],
): Promise<KuruResult<string>> {
  const label = t(orderIds.length > 1 ? 'cancellingOrders' : 'cancelling')
  const data = encodeFunctionData({ abi, functionName: 'batchCancelOrders', args: [orderIds.map(Number)] })
  return runKuruJob(trader, [{ label, call: { to: address, data } }], async (last) => {
    const listed = parseKuruReceipt(last.receipt.transactionHash, address, last.receipt.logs).cancelled
    // The ids from the receipt's events are preferred; when none decode, the requested ids are
    // taken as cancelled.
    const ids = (listed.length > 0 ? listed : orderIds).map(String)
    // The cancellation is on chain by now, so a ledger that can't be written must not turn it into
    // a failure.
    await closeKuruOrders(ownerOf(trader), id, ids, 'cancelled').catch(console.error)
    return last.hash
  })
}

/** All that is free of one token. */
export function withdrawKuruMargin(trader: KuruTrader, token: Hex): Promise<KuruResult<string>> {
  // The function takes a list of tokens as its one argument, hence the nested array.
  const data = encodeFunctionData({
    abi: KURU_MARGIN_ABI,
    functionName: 'batchWithdrawMaxTokens',
    args: [[token]],
  })
  return runKuruJob(
    trader,
    [
      {
        label: t('kuru.withdrawing'),
        call: { to: KURU_MARGIN_ACCOUNT, data },
        ...payoutOf(KURU_MARGIN_ACCOUNT, token),
      },
    ],
    (last) => last.hash,
  )
}
