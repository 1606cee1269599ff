import { intentQuote } from '#intents/intentQuote.ts'
import { intentsT } from '#intents/texts.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { plainAmountText } from '#lib/amounts/displayNumber.ts'
import { UserError } from '#lib/UserError.ts'
import { ExolixProvider } from '#privacy/swaps/providers/ExolixProvider.ts'
import { createXmrIn } from '#privacy/swaps/providers/moneroExit.ts'

import { bridgeFeeFor, type BridgeOrder } from './core/bridgeOrder.ts'
import type { BridgeRail } from './core/bridgeSources.ts'
import {
  type BridgeQuote,
  type BridgeWish,
  exchangeRequest,
  exitOf,
  intentsInput,
  onMonad,
} from './quoteBridge.ts'
import { bridgeInT as t } from './texts.ts'

/** As on the intents network, an order may deliver at most 1 % less than the quote that was chosen. */
const LEAST_OF_QUOTE = 0.99

/** Reserves a deposit address on the rail of `quote`. Nothing has been paid. */
export async function createBridgeOrder(wish: BridgeWish, quote: BridgeQuote): Promise<BridgeOrder> {
  const { source, target } = wish
  const common = { from: source.code, to: target.code, createdAt: Date.now() }
  const opened = await ORDERS[quote.rail](wish, quote)
  if (!(Number(opened.expected) >= grossOf(quote) * LEAST_OF_QUOTE))
    throw new UserError(intentsT('order.drifted'), { code: 'intents-drift' })
  return { ...common, ...opened }
}

/** What the rail itself delivers. */
const grossOf = ({ out, fee = 0 }: BridgeQuote) => out + fee

type Opened = Omit<BridgeOrder, 'from' | 'to' | 'createdAt'>

/** More digits than any of the targets is shown with. */
const EXPECTED_PLACES = 8

const ORDERS: Readonly<Record<BridgeRail, (wish: BridgeWish, quote: BridgeQuote) => Promise<Opened>>> = {
  exolix: async (wish, quote) => {
    const { code } = wish.target
    if (!bridgeFeeFor(code, 1)) throw new UserError(t('bridgeIn.err.noFee'))
    const order = await new ExolixProvider().createOrder(exchangeRequest(wish))
    const { orderId, depositAddress, depositAmount, statusUrl } = order
    const toAmount = order.toAmount || grossOf(quote)
    // Never on more than the quote showed: the order's own claim may be any number.
    const owed = bridgeFeeFor(code, Math.min(toAmount, grossOf(quote)))
    return {
      rail: 'exolix',
      orderId,
      amount: depositAmount,
      expected: plainAmountText(toAmount, EXPECTED_PLACES),
      depositAddress,
      status: 'wait',
      ...(statusUrl && { statusUrl }),
      ...(owed && { fee: owed }),
    }
  },
  hop: async (wish) => {
    const order = await createXmrIn(exitOf(wish))
    const { exolixId, depositAddress, depositAmount, hopDeposit, expected, deadline, statusUrl } = order
    return {
      rail: 'hop',
      orderId: exolixId,
      amount: depositAmount,
      expected: plainAmountText(expected, EXPECTED_PLACES),
      depositAddress,
      hopDeposit,
      status: 'wait',
      ...(deadline && { deadline }),
      ...(statusUrl && { statusUrl }),
    }
  },
  intents: async (wish) => {
    const live = await intentQuote(intentsInput(wish, false))
    const { depositAddress, depositMemo, amountOut, deadline } = live
    if (!depositAddress) throw new UserError(t('bridgeIn.err.noDeposit'))
    return {
      rail: 'intents',
      orderId: depositAddress,
      amount: wish.amount,
      expected: amountText(amountOut, onMonad(wish.target).decimals, EXPECTED_PLACES),
      depositAddress,
      ...(depositMemo !== null && { depositMemo }),
      status: 'PENDING_DEPOSIT',
      ...(deadline !== null && { deadline }),
    }
  },
}
