import { TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { attempt } from '#lib/attempt.ts'

import { taxOf } from './pips.ts'

/** A route that has been checked against its request. Inside it, NEAR is always wNEAR. */
export interface NearSwapRoute {
  readonly tokenIn: string
  readonly tokenOut: string
  readonly amountIn: bigint
  /** Both as they reach the account, after a token's tax. */
  readonly amountOut: bigint
  readonly minAmountOut: bigint
  /** The pool steps of all paths through the classic exchange; none on a DCL route. */
  readonly hops: readonly RheaHop[]
  readonly paths: number
  readonly dcl?: DclLeg
}

export interface RheaHop {
  readonly pool_id: string
  readonly token_in: string
  readonly token_out: string
  /** "0" except on a path's first hop. */
  readonly amount_in: string
  /** "0" except on a path's last hop. */
  readonly min_amount_out: string
}

export interface DclLeg {
  readonly poolIds: readonly string[]
  /** Both as they leave the pool, before the output token's tax. */
  readonly amountOutGross: bigint
  readonly minOutGross: bigint
  readonly taxInPips: number
  readonly taxOutPips: number
}

export interface NearRouteQuote {
  readonly route: NearSwapRoute
  readonly label: string
}

export interface NearRouteRequest {
  readonly tokenIn: string
  readonly tokenOut: string
  readonly amountIn: bigint
  readonly slippageBps: number
}

export const swapGasOf = ({ dcl }: NearSwapRoute): bigint =>
  (dcl?.poolIds.length === 1 ? 120n : 180n) * TERA_GAS

export type SwapFill =
  | { readonly is: 'filled' | 'refunded' | 'unknown' }
  | { readonly is: 'partial'; readonly used: bigint }

/** Reads what `ft_transfer_call` returned: how much of the input did not come back. */
export function usedAmount(value: string | undefined): bigint | undefined {
  const text = String(attempt((): unknown => JSON.parse(value ?? '')))
  return /^\d+$/.test(text) ? BigInt(text) : undefined
}

export function swapOutcome(value: string | undefined, amountIn: bigint, taxInPips = 0): SwapFill {
  const used = usedAmount(value)
  if (used === undefined) return { is: 'unknown' }
  if (used === amountIn) return { is: 'filled' }
  // A taxed token keeps its tax also when the exchange gives everything back.
  return used <= taxOf(amountIn, taxInPips) ? { is: 'refunded' } : { is: 'partial', used }
}
