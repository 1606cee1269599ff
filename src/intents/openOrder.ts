import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'

import { intentDeadlineHours } from './core/intentChains.ts'
import { type IntentsOrder, orderId } from './core/intentsOrder.ts'
import type { IntentToken } from './core/intentTokens.ts'
import { type IntentQuote, type IntentQuoteInput, intentQuote } from './intentQuote.ts'
import type { IntentsLedger } from './intentsLedger.ts'
import { intentsT as t } from './texts.ts'

export interface IntentTrade extends Omit<IntentQuoteInput, 'dry' | 'deadlineHours'> {
  readonly origin: IntentToken
  readonly destination: IntentToken
}

const MOST_DRIFT_BPS = 100n

/** A price, which reserves nothing. */
export const previewTrade = (trade: IntentTrade, signal?: AbortSignal): Promise<IntentQuote> =>
  intentQuote(inputOf(trade, true), undefined, { signal })

/** The live quote of a trade; refused when it delivers over 1 % less than the one that the person reviewed. */
export async function reserveTrade(
  trade: IntentTrade,
  reviewed: IntentQuote,
): Promise<IntentQuote & { depositAddress: string }> {
  const live = await intentQuote(inputOf(trade, false))
  const { depositAddress } = live
  if (!depositAddress) throw new UserError(t('order.noDepositAddress'))
  const hasDrifted = (field: 'amountOut' | 'minAmountOut') =>
    live[field] * 10_000n < reviewed[field] * (10_000n - MOST_DRIFT_BPS)
  if (hasDrifted('amountOut') || hasDrifted('minAmountOut'))
    throw new UserError(t('order.drifted'), { code: 'intents-drift' })
  return { ...live, depositAddress }
}

/** Writes the order of a live quote into the ledger, where a reload finds it. Only then may it be paid. */
export async function openOrder(
  ledger: IntentsLedger,
  trade: IntentTrade,
  live: IntentQuote & { depositAddress: string },
): Promise<IntentsOrder> {
  const { origin, destination } = trade
  const { depositAddress, depositMemo, deadline } = live
  const order: IntentsOrder = {
    depositAddress,
    ...(depositMemo !== null && { depositMemo }),
    originAsset: origin.id,
    from: origin.symbol,
    fromChain: origin.chainName,
    to: destination.symbol,
    toChain: destination.chainName,
    amount: amountText(trade.amountRaw, origin.decimals),
    expected: amountText(live.amountOut, destination.decimals),
    recipient: trade.recipient,
    createdAt: Date.now(),
    ...(deadline !== null && { deadline }),
    status: 'PENDING_DEPOSIT',
    ...(trade.confidentiality === 'basic' && { confidential: true }),
  }
  await ledger.change((orders) => {
    if (orders.some((known) => orderId(known) === orderId(order)))
      throw new UserError(t('order.addressInUse'))
    return [order, ...orders]
  })
  return order
}

function inputOf(trade: IntentTrade, dry: boolean): IntentQuoteInput {
  return { ...trade, dry, deadlineHours: intentDeadlineHours(trade.origin.kind) }
}
