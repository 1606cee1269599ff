import type { CoinPayer, CoinSendOptions } from '#chains/sending/coinSend.ts'
import { lessBps } from '#lib/amounts/bps.ts'
import { fetchReply, type ReplyOptions } from '#lib/http/fetchReply.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import type { Outcome } from '#lib/outcome.ts'
import type { Terms } from '#lib/terms.ts'
import type { NativeCoin } from '#otherchains/nativeSwap/core/nativePairs.ts'

/** One swap as it is asked of a router. The object is the payment's intent: it is paid once. */
export interface NativeOrder {
  readonly payer: CoinPayer
  readonly from: string
  /** The router's name, under which a refused attempt is looked up before the next. */
  readonly toAddress: string
  readonly native: NativeCoin
  readonly out: NativeCoin
  readonly swapRaw: bigint
  readonly slippageBps: number
}

export interface NativeSwapQuote {
  readonly outAmountRaw: bigint
  /** The router's fee or price impact, in percent; 0 where it names none. */
  readonly feePct: number
  /** Checks, signs and follows the quoted transaction. Never throws. */
  readonly execute: (options?: CoinSendOptions) => Promise<Outcome>
}

/** Nothing for an error status. Throws when the router doesn't answer. */
export async function askRouter(
  { payer }: NativeOrder,
  url: string,
  post?: ReplyOptions['post'],
): Promise<unknown> {
  const { ok, json } = await fetchReply(url, {
    fetch: payer.fetch ?? serviceFetch.route,
    ...(post && { post }),
  })
  return ok ? json : undefined
}

/** The quote less slippage, with one unit for the router's own rounding. */
export function leastOut(outAmountRaw: bigint, slippageBps: number): bigint {
  const least = lessBps(outAmountRaw, slippageBps) - 1n
  return least > 0n ? least : 1n
}

/** What the review said. `spare` may leave beside the amount. */
export function nativeTerms(
  { from, swapRaw, slippageBps, out }: NativeOrder,
  outAmountRaw: bigint,
  spare = 0n,
): Terms {
  return {
    gives: [{ token: 'native', atMost: swapRaw + spare }],
    gets: [{ token: out.id, to: from, atLeast: leastOut(outAmountRaw, slippageBps) }],
  }
}
