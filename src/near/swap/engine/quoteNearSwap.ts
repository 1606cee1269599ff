import { feeOf } from '#core/chains/fees.ts'
import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { NearRouteQuote, NearRouteRequest, NearSwapRoute } from '#near/swap/core/nearSwapRoute.ts'
import { contractOf, NEAR_ID, type NearFeeMode, nearFeeMode } from '#near/swap/core/nearSwapTokens.ts'

import { quoteDcl } from './quoteDcl.ts'
import { quoteRhea } from './quoteRhea.ts'

/** The wallet's fee, paid after the swap. */
export interface NearFeePlan {
  /** "native" or a token contract. */
  readonly token: string
  readonly basisRaw: bigint
}

export interface NearSwapQuote extends NearRouteQuote {
  readonly fee: NearFeePlan
  readonly mode: NearFeeMode
  /** Both net of a fee on the output. */
  readonly outRaw: bigint
  readonly minRaw: bigint
}

export interface NearSwapRequest {
  /** Each `NEAR_ID` or a contract. */
  readonly from: string
  readonly to: string
  readonly amountRaw: bigint
  readonly slippageBps: number
}

export function quoteNearRoute(
  request: NearRouteRequest,
  fetch?: Fetch,
): Promise<NearRouteQuote | undefined> {
  const isLaunch = isJustHootToken(request.tokenIn) || isJustHootToken(request.tokenOut)
  return (isLaunch ? quoteDcl : quoteRhea)(request, fetch)
}

/** A route with the plan for the wallet's fee. Nothing when there is no route. */
export async function quoteNearSwap(
  { from, to, amountRaw, slippageBps }: NearSwapRequest,
  fetch?: Fetch,
): Promise<NearSwapQuote | undefined> {
  const quoteOn = (amountIn: bigint) =>
    quoteNearRoute({ tokenIn: contractOf(from), tokenOut: contractOf(to), amountIn, slippageBps }, fetch)
  const mode = nearFeeMode(from, to)
  if (mode !== 'input') {
    const whole = await quoteOn(amountRaw)
    if (!whole) return undefined
    if (mode === 'output') return withFee(whole, mode, to, whole.route.amountOut)
    const value = await launchSideValue(whole.route, fetch).catch(() => undefined)
    if (value) return withFee(whole, mode, NEAR_ID, value)
  }
  const net = await quoteOn(amountRaw - feeOf(amountRaw))
  return net && withFee(net, 'input', from, amountRaw)
}

function withFee(quote: NearRouteQuote, mode: NearFeeMode, id: string, basisRaw: bigint): NearSwapQuote {
  const net = (raw: bigint) => (mode === 'output' ? raw - feeOf(raw) : raw)
  return {
    ...quote,
    mode,
    fee: { token: id === NEAR_ID ? 'native' : id, basisRaw },
    outRaw: net(quote.route.amountOut),
    minRaw: net(quote.route.minAmountOut),
  }
}

async function launchSideValue(route: NearSwapRoute, fetch: Fetch | undefined): Promise<bigint | undefined> {
  if (isJustHootToken(route.tokenIn)) return wnearValueForFee(route.tokenIn, route.amountIn, fetch)
  return isJustHootToken(route.tokenOut)
    ? wnearValueForFee(route.tokenOut, route.amountOut, fetch)
    : undefined
}

/** Where the pool is too thin for the whole amount, the fee is on the largest half that it would take. */
async function wnearValueForFee(token: string, amount: bigint, fetch: Fetch | undefined) {
  for (let halvings = 0n; halvings < 8n; halvings++) {
    const value = await saleValue(token, amount >> halvings, fetch)
    if (value > 0n) return value
  }
  return undefined
}

export interface ExitValue {
  /** Yocto. */
  readonly back: bigint
  /** The pool won't take all of it: this is a hundred times the price of one hundredth. */
  readonly scaled: boolean
}

/** What selling an amount for NEAR would fetch now. Nothing when there is no way back. Never throws. */
export async function wnearValueOf(
  token: string,
  amount: bigint,
  fetch?: Fetch,
): Promise<ExitValue | undefined> {
  const valueOf = (part: bigint) => saleValue(token, part, fetch).catch(() => 0n)
  const whole = await valueOf(amount)
  if (whole > 0n) return { back: whole, scaled: false }
  const hundredth = await valueOf(amount / 100n)
  return hundredth > 0n ? { back: hundredth * 100n, scaled: true } : undefined
}

async function saleValue(tokenIn: string, amountIn: bigint, fetch: Fetch | undefined): Promise<bigint> {
  if (amountIn <= 0n) return 0n
  if (tokenIn === WRAP_NEAR) return amountIn
  const quote = await quoteNearRoute({ tokenIn, tokenOut: WRAP_NEAR, amountIn, slippageBps: 100 }, fetch)
  return quote?.route.amountOut ?? 0n
}
