// What every way into a privacy coin has in common. Amounts to pay are decimal texts; numbers are for showing and comparing.

import { hostHas } from '#config/deployment/backend.ts'

export type SwapRailId = 'exolix' | 'intents' | 'hop'

/** Whether the host passes on what this way asks. A hop asks both services. */
export const hasRail = (id: SwapRailId): boolean =>
  (id === 'intents' || hostHas('/exolix/api/v2')) && (id === 'exolix' || hostHas('/intents/v0'))

export interface HopRequest {
  /** Ticker, and the exchange's code of its network: "USDC", "BASE". */
  readonly coinFrom: string
  readonly networkFrom: string
  readonly coinTo: string
  readonly networkTo: string
  /** Decimal text, in whole units of `coinFrom`. */
  readonly amount: string
  /** Where the delivered coin goes. A price needs it on some rails, an order on all. */
  readonly withdrawalAddress?: string
  /** The account's own address on the origin chain. */
  readonly refundAddress?: string
  /** The account's own Solana address, for the SOL between the two legs of a hop. */
  readonly bridgeRefundAddress?: string
  readonly rateType?: string
}

/** In whole units: the output in `coinTo`, the limits in `coinFrom`. */
export interface HopQuote {
  readonly provider: SwapRailId
  readonly fromAmount: string
  readonly toAmount: number
  readonly rate: number
  /** 0 for none. */
  readonly minAmount: number
  /** 0 or Infinity when none is stated. */
  readonly maxAmount: number
  /** The smallest payout that the exchange sends, 0 for none. */
  readonly withdrawMin: number
}

export interface HopOrder {
  readonly provider: SwapRailId
  readonly orderId: string
  readonly depositAddress: string
  /** Decimal text. */
  readonly depositAmount: string
  readonly depositMemo?: string
  /** What it expects to deliver. */
  readonly toAmount: number
  /** Its public page. */
  readonly statusUrl?: string
}

export interface HopStatus {
  /** The service's word, or one of `intentsStatusWord`. "unknown" is no news. */
  readonly status: string
  /** The hash of the payout. */
  readonly hash?: string
}

export interface PrivacyProvider {
  readonly id: SwapRailId
  /** Nothing without a price. Throws only a sentence that says who doesn't answer. */
  quote: (request: HopRequest) => Promise<HopQuote | undefined>
  /** Throws a sentence. Nothing has been paid by then. */
  createOrder: (request: HopRequest) => Promise<HopOrder>
  /** Throws only when no answer comes. */
  status: (orderId: string) => Promise<HopStatus>
}
