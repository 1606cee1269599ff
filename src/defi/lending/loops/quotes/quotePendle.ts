/*
 * Gets a swap from Pendle in one request, whose routes come with their calldata. `usable` judges
 * each route by itself, so a malformed one doesn't spoil the rest, and the largest output among
 * those left wins.
 */
import type { Address } from 'viem'

import { PENDLE_API_BASE, PENDLE_CHAIN_ID, PENDLE_ROUTER } from '#config/deployment/yields.ts'
import { noAmount } from '#defi/lending/loops/core/plan/PlanError.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { fetchJsonWithRetry } from './fetchJsonWithRetry.ts'
import {
  integerOf,
  isCalldata,
  legQuote,
  type LoopIo,
  names,
  noRoute,
  type SwapLegQuote,
  type SwapLegRequest,
} from './swapLeg.ts'

const WHO = 'Pendle'

export async function quotePendle(io: LoopIo, request: SwapLegRequest): Promise<SwapLegQuote> {
  const { tokenIn, tokenOut, amountIn } = request
  if (amountIn <= 0n) throw noAmount()
  // Pendle takes slippage as a fraction: 50 basis points become 0.005.
  const query = new URLSearchParams({
    receiver: request.router,
    slippage: String(request.slippageBps / 10_000),
    enableAggregator: 'true',
    tokensIn: tokenIn,
    amountsIn: String(amountIn),
    tokensOut: tokenOut,
  })
  const url = `${PENDLE_API_BASE}/v2/sdk/${PENDLE_CHAIN_ID}/convert?${query}`
  const { json } = await fetchJsonWithRetry(io, WHO, url, { headers: { accept: 'application/json' } })
  const { message, inputs, routes } = asRecord(json)
  // No route is an error that `quoteSwapLeg` answers by asking Kyberswap. The mismatch below is a
  // plain error and ends the quote.
  if (asList(routes).length === 0) throw noRoute(WHO, asText(message) || 'no route')
  const { token, amount } = asRecord(asList(inputs)[0])
  if (!names(token, tokenIn) || integerOf(amount, 'pendle amountIn') !== amountIn)
    throw new Error('Pendle answered for a different input')
  // The difference is taken in bigint and only then made a number for the sort: for 101n and 102n
  // it is 1, which puts 102n first.
  const [best] = asList(routes)
    .flatMap((route) => usable(asRecord(route), tokenOut) ?? [])
    .toSorted((a, b) => Number(b.amountOut - a.amountOut))
  if (!best) throw noRoute(WHO, 'no usable route')
  return legQuote(io, request, { venue: 'pendle', ...best })
}

function usable({ outputs, tx }: Record<string, unknown>, tokenOut: Address) {
  const { to, data, value } = asRecord(tx)
  const output = asList(outputs)
    .map(asRecord)
    .find(({ token }) => names(token, tokenOut))
  // An unreadable amount becomes undefined instead of throwing, and 0n is falsy too, so both drop
  // the route.
  const amountOut = attempt(() => integerOf(output?.['amount'], 'pendle amountOut'))
  const paysNoCoin = !value || asNumber(value) === 0
  return amountOut && names(to, PENDLE_ROUTER) && isCalldata(data) && paysNoCoin
    ? { amountOut, data }
    : undefined
}
