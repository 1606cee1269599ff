/*
 * Gets a swap from Kyberswap in two requests: one finds a route, the next turns that route into
 * calldata for the router. The summary from the first answer is sent back as it came, and both
 * answers are held against the request before `legQuote` is called. The output quoted in the end
 * is that of the build, not of the route.
 */
import { KYBERSWAP_API, LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import { noAmount } from '#defi/lending/loops/core/plan/PlanError.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'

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

const WHO = 'Kyberswap'

export async function quoteKyberswap(io: LoopIo, request: SwapLegRequest): Promise<SwapLegQuote> {
  const { tokenIn, tokenOut, amountIn, router } = request
  const { clientId = 'zelvar-wallet' } = io
  if (amountIn <= 0n) throw noAmount()
  const headers = { 'x-client-id': clientId }
  // `wanted` is the field without which the answer is of no use. A refusal arrives here as
  // ordinary JSON, so its own message goes into the error, and `lacking` stands in when there is
  // none.
  const ask = async (path: string, init: RequestInit, wanted: string, lacking: string) => {
    const { code, message, data } = asRecord(
      (await fetchJsonWithRetry(io, WHO, KYBERSWAP_API + path, init)).json,
    )
    if (code !== 0 || !isRecord(data) || !data[wanted]) throw noRoute(WHO, asText(message) || lacking)
    return data
  }

  const query = new URLSearchParams({ tokenIn, tokenOut, amountIn: String(amountIn) })
  const routes = await ask(`/routes?${query}`, { headers }, 'routeSummary', 'no route')
  const routeSummary = asRecord(routes['routeSummary'])
  if (!names(routeSummary['tokenIn'], tokenIn) || !names(routeSummary['tokenOut'], tokenOut))
    throw new Error('Kyberswap answered for different tokens')
  if (inputOf(routeSummary) !== amountIn) throw new Error('Kyberswap answered for a different amount')
  // Called for its checks alone: a malformed or zero output ends here, before a build is asked
  // for.
  outputOf(routeSummary)

  // The loop router both pays for the swap and receives its output. The deadline becomes a number
  // because `JSON.stringify` throws on a bigint.
  const body = JSON.stringify({
    routeSummary,
    sender: router,
    recipient: router,
    slippageTolerance: request.slippageBps,
    deadline: Number(request.deadline),
    source: clientId,
  })
  const post = { method: 'POST', headers: { ...headers, 'content-type': 'application/json' }, body }
  const built = await ask('/route/build', post, 'data', 'build failed')
  const { routerAddress, data } = built
  // The quote passes on the calldata but not this address, so a build meant for another contract
  // has to stop here.
  if (!names(routerAddress, LOOP_CONTRACTS.KYBER_ROUTER))
    throw new Error('Kyberswap answered with an unknown router address')
  if (inputOf(built) !== amountIn) throw new Error('Kyberswap built a different amount')
  if (!isCalldata(data)) throw new Error('Kyberswap calldata is malformed')
  return legQuote(io, request, { venue: 'kyber', amountOut: outputOf(built), data })
}

const inputOf = (answer: Record<string, unknown>) => integerOf(answer['amountIn'], 'kyber amountIn')

function outputOf(answer: Record<string, unknown>): bigint {
  const amount = integerOf(answer['amountOut'], 'kyber amountOut')
  if (amount === 0n) throw noRoute(WHO, 'zero output')
  return amount
}
