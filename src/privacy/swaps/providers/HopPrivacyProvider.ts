// Into Monero in two legs: the intents network pays SOL into an exchange's order. SOL that this can't use comes back to
// the account's own Solana address.

import { SOL_INTENT_ASSET } from '#intents/core/fixedAssets.ts'
import type { IntentAsset } from '#intents/core/intentTokens.ts'
import { toRaw } from '#intents/core/toRaw.ts'
import { intentQuote } from '#intents/intentQuote.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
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

import { ExolixProvider } from './ExolixProvider.ts'
import { swapRailT as t } from './texts.ts'

/** The SOL that the first leg guarantees has to exceed the exchange's minimum by this factor. */
const HOP_MIN_MARGIN = 1.1

const SOL_TO_MONERO = { coinFrom: 'SOL', networkFrom: 'SOL', coinTo: 'XMR', networkTo: 'XMR' }
/** In an order's id, between those of its legs. */
const BETWEEN = '~'

interface CheckedRequest extends HopRequest {
  readonly origin: IntentAsset
  readonly refundAddress: string
  readonly bridgeRefundAddress: string
}

export class HopPrivacyProvider implements PrivacyProvider {
  readonly id = 'hop'
  readonly #fetch: Fetch
  readonly #deadlineHours: number
  readonly #exchange: ExolixProvider

  constructor(fetch: Fetch = serviceFetch.route, deadlineHours = 2, exchange = new ExolixProvider(fetch)) {
    this.#fetch = fetch
    this.#deadlineHours = deadlineHours
    this.#exchange = exchange
  }

  async quote(request: HopRequest): Promise<HopQuote | undefined> {
    try {
      const price = await this.#price(checked(request))
      if (!price) return undefined
      const { toAmount, withdrawMin } = price.monero
      return {
        provider: this.id,
        fromAmount: request.amount,
        toAmount,
        rate: toAmount / Number(request.amount),
        minAmount: price.isEnough ? 0 : price.minOrigin,
        maxAmount: 0,
        withdrawMin,
      }
    } catch {
      return undefined
    }
  }

  async createOrder(request: HopRequest): Promise<HopOrder> {
    const hop = checked(request)
    const price = await this.#price(hop)
    if (!price) throw new UserError(t('hopNoQuote'))
    if (!price.isEnough) throw new UserError(t('hopBelowMin'))
    const second = await this.#exchange.createOrder({
      ...SOL_TO_MONERO,
      amount: price.sol,
      withdrawalAddress: request.withdrawalAddress ?? '',
      refundAddress: hop.bridgeRefundAddress,
    })
    if (!isSolanaAddress(second.depositAddress)) throw new UserError(t('hopNotSolana'))
    const first = await this.#askIntents(hop, second.depositAddress, false)
    const { depositAddress, depositMemo, amountInFormatted } = first
    if (!depositAddress) throw new UserError(t('hopNoDeposit'))
    if (inSol(first.minAmountOut) < price.required) throw new UserError(t('hopMoved'))
    const { statusUrl } = second
    // The exchange's order counts on all of the SOL that was quoted before it.
    const share = Math.min(1, inSol(first.amountOut) / Number(price.sol))
    return {
      provider: this.id,
      orderId: second.orderId + BETWEEN + depositAddress,
      depositAddress,
      ...(depositMemo !== null && { depositMemo }),
      depositAmount: Number(amountInFormatted) > 0 ? amountInFormatted : request.amount,
      toAmount: (second.toAmount > 0 ? second.toAmount : price.monero.toAmount) * share,
      ...(statusUrl && { statusUrl }),
    }
  }

  async status(orderId: string): Promise<HopStatus> {
    const [exchangeId, depositAddress] = orderId.split(BETWEEN)
    if (!exchangeId || !depositAddress) return { status: 'unknown' }
    const first = await intentStatus(depositAddress, null, this.#fetch)
    if (first.status !== 'SUCCESS') return { status: intentsStatusWord(first.status) }
    const second = await this.#exchange.status(exchangeId)
    // The SOL is on its way between the two.
    return /^(wait|unknown$)/i.test(second.status) ? { status: 'confirmation' } : second
  }

  async #price(hop: CheckedRequest) {
    // The exchange's deposit address doesn't exist yet, so the account's own stands in.
    const { amountOut, minAmountOut } = await this.#askIntents(hop, hop.bridgeRefundAddress, true)
    if (amountOut <= 0n) return undefined
    const sol = amountText(amountOut, SOL_INTENT_ASSET.decimals)
    const monero = await this.#exchange.quote({ ...SOL_TO_MONERO, amount: sol })
    if (!monero || !(monero.toAmount > 0)) return undefined
    const floor = inSol(minAmountOut)
    const required = monero.minAmount * HOP_MIN_MARGIN
    return {
      sol,
      monero,
      required,
      isEnough: floor >= required,
      /** What would lift the floor to what is required. */
      minOrigin: floor > 0 ? (Number(hop.amount) * required) / floor : 0,
    }
  }

  #askIntents({ origin, amount, refundAddress }: CheckedRequest, recipient: string, dry: boolean) {
    return intentQuote(
      {
        origin,
        destination: SOL_INTENT_ASSET,
        amountRaw: toRaw(amount, origin.decimals),
        refundTo: refundAddress,
        recipient,
        deadlineHours: this.#deadlineHours,
        dry,
      },
      this.#fetch,
    )
  }
}

const inSol = (lamports: bigint) => displayNumber(lamports, SOL_INTENT_ASSET.decimals)

function checked(request: HopRequest): CheckedRequest {
  const { refundAddress, bridgeRefundAddress = '' } = request
  const origin = intentsAssetFor(request.coinFrom, request.networkFrom)
  if (request.coinTo.toUpperCase() !== 'XMR' || !origin || origin.id === SOL_INTENT_ASSET.id)
    throw new UserError(t('hopNotCarried'))
  if (!refundAddress) throw new UserError(t('noRefund'))
  if (!isSolanaAddress(bridgeRefundAddress)) throw new UserError(t('hopNoSolana'))
  return { ...request, origin, refundAddress, bridgeRefundAddress }
}
