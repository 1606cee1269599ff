import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type {
  DclLeg,
  NearRouteQuote,
  NearRouteRequest,
  NearSwapRoute,
} from '#near/swap/core/nearSwapRoute.ts'
import { afterTax, fmtPips } from '#near/swap/core/pips.ts'
import { dclPoolsBetween } from '#portfolio/near/dclPools.ts'
import { dclQuote } from '#portfolio/near/dclQuote.ts'
import { getJustHootMarket, type JustHootMarket } from '#portfolio/near/getJustHootMarket.ts'

import { checkDclPath } from './checkDclPath.ts'
import { checkRequest, minOutAfterSlippage } from './checkRequest.ts'
import { engineT as t } from './texts.ts'

/** The best path through Rhea's concentrated-liquidity pools, for a pair with a JustHoot token. */
export async function quoteDcl(
  request: NearRouteRequest,
  fetch?: Fetch,
): Promise<NearRouteQuote | undefined> {
  checkRequest(request)
  const { tokenIn, tokenOut, amountIn } = request
  const marketOf = async (token: string) =>
    isJustHootToken(token) ? getJustHootMarket(token, fetch) : undefined
  const [marketIn, marketOut] = await Promise.all([marketOf(tokenIn), marketOf(tokenOut)])
  const market = marketOut ?? marketIn
  if (!market) return undefined
  const [taxInPips, taxOutPips] = [marketIn?.taxPips ?? 0, marketOut?.taxPips ?? 0]
  const netIn = afterTax(amountIn, taxInPips)

  let best: Pick<DclLeg, 'poolIds' | 'amountOutGross'> | undefined
  for (const poolIds of await dclPathCandidates(request, marketIn, marketOut, fetch)) {
    const amountOutGross = await dclQuote(poolIds, tokenIn, tokenOut, netIn, fetch).catch(() => 0n)
    if (amountOutGross > (best?.amountOutGross ?? 0n)) best = { poolIds, amountOutGross }
  }
  if (!best) return undefined
  const leg = { ...best, taxInPips, taxOutPips }
  const route = buildDclRoute(request, leg)
  return route && { route, label: labelOf(leg, market.poolFeePips) }
}

/** A JustHoot token trades only in its own pool; any live pool may join the quote tokens. */
async function dclPathCandidates(
  { tokenIn, tokenOut }: NearRouteRequest,
  marketIn: JustHootMarket | undefined,
  marketOut: JustHootMarket | undefined,
  fetch: Fetch | undefined,
): Promise<string[][]> {
  if (marketOut?.quoteToken === tokenIn) return [[marketOut.poolId]]
  if (marketIn?.quoteToken === tokenOut) return [[marketIn.poolId]]
  const [from, to] = [marketIn?.quoteToken ?? tokenIn, marketOut?.quoteToken ?? tokenOut]
  const middles = from === to ? [undefined] : await dclPoolsBetween(from, to, fetch)
  return middles.map((middle) =>
    [marketIn?.poolId, middle, marketOut?.poolId].filter((id) => id !== undefined),
  )
}

function buildDclRoute(
  { tokenIn, tokenOut, amountIn, slippageBps }: NearRouteRequest,
  leg: Omit<DclLeg, 'minOutGross'>,
): NearSwapRoute | undefined {
  checkDclPath(leg.poolIds, tokenIn, tokenOut)
  const minOutGross = minOutAfterSlippage(leg.amountOutGross, slippageBps)
  if (minOutGross <= 0n) return undefined
  return {
    tokenIn,
    tokenOut,
    amountIn,
    amountOut: afterTax(leg.amountOutGross, leg.taxOutPips),
    minAmountOut: afterTax(minOutGross, leg.taxOutPips),
    hops: [],
    paths: 1,
    dcl: { ...leg, minOutGross },
  }
}

function labelOf(
  { poolIds, taxInPips, taxOutPips }: Omit<DclLeg, 'minOutGross'>,
  poolFeePips: number,
): string {
  const taxes = [taxInPips, taxOutPips].filter((pips) => pips > 0).map(fmtPips)
  return [
    'Rhea DCL',
    t('dcl.pool', { fee: fmtPips(poolFeePips) }),
    poolIds.length > 1 && t('hops.other', { n: poolIds.length }),
    taxes.length > 0 && t(taxes.length > 1 ? 'dcl.taxes' : 'dcl.tax', { tax: taxes.join(' + ') }),
  ]
    .filter(Boolean)
    .join(' · ')
}
