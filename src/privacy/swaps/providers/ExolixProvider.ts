/*
 * Asks the exchange, through the relay, for prices, orders and their status, and reads its loosely
 * typed JSON into the records that all rails share. An order's answer is checked against the
 * request before its deposit address is handed out, since money is sent there next. The provider
 * keeps nothing between calls but its `fetch`, so a caller has to store the order's id to ask for
 * its status.
 */
import { exolix } from '#config/deployment/exolix.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { fetchReply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  HopOrder,
  HopQuote,
  HopRequest,
  HopStatus,
  PrivacyProvider,
} from '#privacy/swaps/core/swapRail.ts'

import { swapRailT as t } from './texts.ts'

/** An exchange that holds the money while it swaps. It alone takes and delivers Monero. */
export class ExolixProvider implements PrivacyProvider {
  readonly id = 'exolix'
  readonly #fetch: Fetch

  constructor(fetch: Fetch = serviceFetch.route) {
    this.#fetch = fetch
  }

  async quote({ amount, ...request }: HopRequest): Promise<HopQuote | undefined> {
    const query = new URLSearchParams({ ...pairOf(request), amount, rateType: request.rateType ?? 'float' })
    const answer = await fetchJson(`${exolix.relay}/rate?${query}`, { fetch: this.#fetch })
      .then(asRecord)
      .catch((error: unknown) => {
        // It refuses a pair or an amount with a status of its own.
        if (error instanceof HttpError && error.status < 500 && error.status !== 429) return undefined
        throw new UserError(t('silent'), { cause: error })
      })
    const number = (field: string) => asNumber(answer?.[field])
    const toAmount = number('toAmount')
    // Only a missing number means no quote. A `toAmount` of 0 is passed on, so that the planner
    // can still read `minAmount` and name it.
    if (toAmount === null) return undefined
    return {
      provider: this.id,
      fromAmount: amount,
      toAmount,
      rate: number('rate') ?? 0,
      minAmount: number('minAmount') ?? 0,
      maxAmount: number('maxAmount') ?? Infinity,
      withdrawMin: number('withdrawMin') ?? 0,
    }
  }

  async createOrder(request: HopRequest): Promise<HopOrder> {
    const { amount, withdrawalAddress = '', refundAddress, rateType = 'float' } = request
    const { ok, status, json } = await fetchReply(`${exolix.relay}/transactions`, {
      fetch: this.#fetch,
      post: {
        type: 'application/json',
        body: withExactAmount(amount, {
          ...pairOf(request),
          withdrawalAddress,
          ...(refundAddress && { refundAddress }),
          rateType,
        }),
        headers: { accept: 'application/json' },
      },
    })
    if (!ok) throw new UserError(t('orderFailed', { status }))
    const order = asRecord(json)
    const [orderId, depositAddress] = [asText(order['id']), asText(order['depositAddress'])]
    if (!orderId || !depositAddress) throw new UserError(t('noDeposit'))
    // An answer that leaves the address out passes; one that names another is refused before
    // anything is paid.
    if ((asText(order['withdrawalAddress']) || withdrawalAddress) !== withdrawalAddress)
      throw new UserError(t('otherRecipient'))
    const asked = asNumber(order['amount'])
    // For 99.6 a difference of up to 0.0000996 counts as rounding. What gets paid is still our own
    // text.
    if (asked !== null && !isRounded(asked, Number(amount))) throw new UserError(t('otherAmount'))
    return {
      provider: this.id,
      orderId,
      depositAddress,
      depositAmount: amount,
      toAmount: asNumber(order['amountTo']) ?? 0,
      statusUrl: exolix.orderPage + encodeURIComponent(orderId),
    }
  }

  async status(orderId: string): Promise<HopStatus> {
    const url = `${exolix.relay}/transactions/${encodeURIComponent(orderId)}`
    const { ok, json } = await fetchReply(url, { fetch: this.#fetch })
    // A failed request becomes an empty record and so "unknown", which leaves the stored status as
    // it was.
    const order = asRecord(ok ? json : undefined)
    const hash = asText(asRecord(order['hashOut'])['hash'])
    return { status: asText(order['status']) || 'unknown', ...(hash && { hash }) }
  }
}

/** Its number has fewer digits than our text. */
const isRounded = (asked: number, amount: number) => Math.abs(asked - amount) <= amount * 1e-6

const pairOf = ({ coinFrom, networkFrom, coinTo, networkTo }: Omit<HopRequest, 'amount'>) => ({
  coinFrom,
  networkFrom,
  coinTo,
  networkTo,
})

/** The exchange wants a JSON number, which may have more digits than ours hold. */
function withExactAmount(amount: string, fields: object): string {
  // The text goes into the JSON unquoted, so anything but plain digits, such as "1e-7", has to
  // stop here.
  if (!/^\d+(\.\d+)?$/.test(amount)) throw new TypeError(`Not a plain amount: ${amount}`)
  // JSON allows no leading zeros: "007.5" becomes 7.5, while "0.5" keeps its zero. `fields` must
  // not be empty, or the comma would break the JSON.
  return JSON.stringify(fields).replace(/^\{/, `{"amount":${amount.replace(/^0+(?=\d)/, '')},`)
}
