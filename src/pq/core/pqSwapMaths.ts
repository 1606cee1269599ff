import { lessBps } from '#lib/amounts/bps.ts'
import type { RouteQuote } from '#swap/core/route.ts'

export interface PqSwapRequest {
  /** "native" for MON, else the token's contract. */
  readonly fromToken: string
  readonly toToken: string
  readonly fromDecimals: number
  readonly toDecimals: number
  readonly amountRaw: bigint
  readonly slippageBps: number
}

/** What arrives at least, as the review promises it. */
export { quoteMinOut as pqSwapMinReceived } from '#core/chains/routeFallback.ts'

/** What the swap itself has to deliver, before the service fee is taken from it. */
export function pqSwapMinOut({ outAmountRaw, execution }: RouteQuote, slippageBps: number): bigint {
  const fee = execution.kind === 'evm' ? execution.feeTransfer : undefined
  return lessBps(fee?.side === 'output' ? fee.basisRaw : outAmountRaw, slippageBps)
}

/** The balance below which the whole batch reverts. */
export function swapOutputFloor(swap: {
  readonly toToken: string
  /** What is held of the coin that comes out, before the operation. */
  readonly balance: bigint
  readonly minOut: bigint
  /** The MON that the swap takes. */
  readonly spent: bigint
  /** The part of the fees that the entry point takes from the balance, before the batch runs. */
  readonly prefund: bigint
}): bigint {
  const { toToken, balance, minOut, spent, prefund } = swap
  const floor = balance + minOut - (toToken === 'native' ? spent + prefund : 0n)
  return floor > 0n ? floor : 0n
}

interface Ranked {
  readonly quote: Pick<RouteQuote, 'outAmountRaw'>
  /** In MON. */
  readonly gasEstimate: bigint
}

/** Leaves the most after its fee. Between two tokens, which don't price it, the cheapest within half a percent of the best. */
export function pickPqSwapPlan<Plan extends Ranked>(
  plans: readonly Plan[],
  { fromToken, toToken, amountRaw }: Pick<PqSwapRequest, 'fromToken' | 'toToken' | 'amountRaw'>,
): Plan | undefined {
  const out = ({ quote }: Ranked) => quote.outAmountRaw
  const feeInOutput = (plan: Ranked) => {
    if (toToken === 'native') return plan.gasEstimate
    return fromToken === 'native' && amountRaw > 0n ? (plan.gasEstimate * out(plan)) / amountRaw : undefined
  }
  if (plans.every((plan) => feeInOutput(plan) !== undefined))
    return mostOf(plans, (plan) => out(plan) - (feeInOutput(plan) ?? 0n))
  const best = plans.reduce((most, plan) => (out(plan) > most ? out(plan) : most), 0n)
  const near = plans.filter((plan) => out(plan) * 1000n >= best * 995n)
  const least = mostOf(near, (plan) => -plan.gasEstimate)?.gasEstimate
  return mostOf(
    near.filter(({ gasEstimate }) => gasEstimate === least),
    out,
  )
}

/** The first of several equal ones. */
function mostOf<Item>(items: readonly Item[], valueOf: (item: Item) => bigint): Item | undefined {
  return items.reduce<Item | undefined>(
    (best, item) => (best === undefined || valueOf(item) > valueOf(best) ? item : best),
    undefined,
  )
}
