import { near } from '#config/deployment/near.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  NearRouteQuote,
  NearRouteRequest,
  NearSwapRoute,
  RheaHop,
} from '#near/swap/core/nearSwapRoute.ts'

import { checkRequest, minOutAfterSlippage } from './checkRequest.ts'
import { engineT as t } from './texts.ts'

const TIMEOUT_MS = 15_000

/** Asks Rhea's smart router. Nothing when it has no route; throws for an answer that contradicts the request. */
export async function quoteRhea(
  request: NearRouteRequest,
  fetch: Fetch = serviceFetch.route,
): Promise<NearRouteQuote | undefined> {
  checkRequest(request)
  const { amountIn, tokenIn, tokenOut, slippageBps } = request
  const query = new URLSearchParams({
    amountIn: String(amountIn),
    tokenIn,
    tokenOut,
    pathDeep: '3',
    slippage: String(slippageBps / 10_000),
  })
  // Not fetchJson: the router refuses in plain text under status 200.
  const response = await fetch(`${near.rheaFindPath}?${query}`, {
    headers: { accept: 'application/json' },
    signal: AbortSignal.timeout(TIMEOUT_MS),
  })
  if (!response.ok) return undefined
  const body = await response.text()
  const reply = attempt((): unknown => JSON.parse(body))
  if (reply === undefined) throw new ServiceRefusal('Rhea', body.slice(0, 120))
  const route = checkRheaRoute(reply, request)
  if (!route) return undefined
  const paths = route.paths === 1 ? t('paths.one') : t('paths.other', { n: route.paths })
  const hops = route.hops.length === 1 ? t('hops.one') : t('hops.other', { n: route.hops.length })
  return { route, label: `Rhea · ${paths} · ${hops}` }
}

export function checkRheaRoute(reply: unknown, request: NearRouteRequest): NearSwapRoute | undefined {
  const { tokenIn, tokenOut, amountIn, slippageBps } = request
  const { result_code, result_data } = asRecord(reply)
  const { routes, amount_out } = asRecord(result_data)
  const amountOut = asUnits(amount_out) ?? 0n
  if (result_code !== 0 || asList(routes).length === 0 || amountOut === 0n) return undefined

  const hops = asList(routes).flatMap((path) => checkPath(asRecord(path), request))
  const sum = (field: 'amount_in' | 'min_amount_out') =>
    hops.reduce((all, hop) => all + BigInt(hop[field]), 0n)
  if (sum('amount_in') !== amountIn) throw new UserError(t('router.sum'))
  const paths = asList(routes).length
  const minAmountOut = sum('min_amount_out')
  // Each path rounds its own minimum down.
  if (minAmountOut < minOutAfterSlippage(amountOut, slippageBps) - BigInt(paths))
    throw new UserError(t('router.weakMinimum'))
  return { tokenIn, tokenOut, amountIn, amountOut, minAmountOut, hops, paths }
}

function checkPath(path: Record<string, unknown>, { tokenIn, tokenOut }: NearRouteRequest): RheaHop[] {
  const pools = asList(path['pools']).map(asRecord)
  const last = pools.at(-1)
  if (!last) throw new UserError(t('router.empty'))
  if (pools[0]?.['token_in'] !== tokenIn || last['token_out'] !== tokenOut)
    throw new UserError(t('router.ends'))
  if (pools.slice(1).some((pool, before) => pool['token_in'] !== pools[before]?.['token_out']))
    throw new UserError(t('router.gap'))
  const [amount, minimum] = [asUnits(path['amount_in']), asUnits(path['min_amount_out'])]
  if (!amount || !minimum) throw new UserError(t('router.noAmount'))
  if (asUnits(last['min_amount_out']) !== minimum) throw new UserError(t('router.otherMinimum'))
  return pools.map((pool, at) => {
    const poolId = String(pool['pool_id'])
    if (!/^\d+$/.test(poolId)) throw new UserError(t('router.poolId'))
    return {
      pool_id: poolId,
      token_in: asText(pool['token_in']),
      token_out: asText(pool['token_out']),
      amount_in: at === 0 ? String(amount) : '0',
      min_amount_out: pool === last ? String(minimum) : '0',
    }
  })
}
