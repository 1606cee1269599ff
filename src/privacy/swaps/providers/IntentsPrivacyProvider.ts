import { intentQuote } from '#intents/intentQuote.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import { toRaw } from '#intents/core/toRaw.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { intentsAssetFor } from '#privacy/swaps/core/intentsAssetFor.ts'
import { intentsStatusWord } from '#privacy/swaps/core/intentsStatusWord.ts'
import type {
  HopOrder,
  HopQuote,
  HopRequest,
  HopStatus,
  PrivacyProvider,
} from '#privacy/swaps/core/swapRail.ts'

import { swapRailT as t } from './texts.ts'

/** The intents network, for everything but Monero. */
export class IntentsPrivacyProvider implements PrivacyProvider {
  readonly id = 'intents'
  readonly #fetch: Fetch
  readonly #deadlineHours: number

  constructor(fetch: Fetch = serviceFetch.route, deadlineHours = 2) {
    this.#fetch = fetch
    this.#deadlineHours = deadlineHours
  }

  async quote(request: HopRequest): Promise<HopQuote | undefined> {
    const { amount, refundAddress, withdrawalAddress } = request
    if (!refundAddress || !withdrawalAddress) return undefined
    const priced = await this.#ask(request, true).catch(() => undefined)
    if (!priced) return undefined
    const spent = Number(amount)
    return {
      provider: this.id,
      fromAmount: amount,
      toAmount: priced.toAmount,
      rate: spent > 0 ? priced.toAmount / spent : 0,
      minAmount: 0,
      maxAmount: 0,
      withdrawMin: 0,
    }
  }

  async createOrder(request: HopRequest): Promise<HopOrder> {
    const { quote, toAmount } = await this.#ask(request, false)
    const { depositAddress, depositMemo, amountInFormatted } = quote
    if (!depositAddress) throw new UserError(t('noIntentsDeposit'))
    return {
      provider: this.id,
      orderId: depositAddress,
      depositAddress,
      depositAmount: Number(amountInFormatted) > 0 ? amountInFormatted : request.amount,
      toAmount,
      ...(depositMemo !== null && { depositMemo }),
    }
  }

  async status(orderId: string): Promise<HopStatus> {
    const { status, destinationTx } = await intentStatus(orderId, null, this.#fetch)
    return { status: intentsStatusWord(status), ...(destinationTx !== null && { hash: destinationTx }) }
  }

  async #ask(request: HopRequest, dry: boolean) {
    const origin = intentsAssetFor(request.coinFrom, request.networkFrom)
    const destination = intentsAssetFor(request.coinTo, request.networkTo)
    if (!origin || !destination) throw new UserError(t('notCarried'))
    if (!request.refundAddress) throw new UserError(t('noRefund'))
    const quote = await intentQuote(
      {
        origin,
        destination,
        amountRaw: toRaw(request.amount, origin.decimals),
        refundTo: request.refundAddress,
        recipient: request.withdrawalAddress ?? '',
        deadlineHours: this.#deadlineHours,
        dry,
      },
      this.#fetch,
    )
    return { quote, toAmount: displayNumber(quote.amountOut, destination.decimals) }
  }
}
