import { chainById } from '#core/chains/chains.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { hubsFor } from '#swap/core/hubsFor.ts'
import { quoteOutUi } from '#swap/core/rankQuotes.ts'
import type { RouteRequest } from '#swap/core/route.ts'

import { engine, type QuoteOptions } from './routingFacade.ts'
import { routingT } from './texts.ts'

const MOST_HUBS = 2

/** After "no-route" between two networks: a sentence that names a token to swap into and bridge, or nothing. */
export async function suggestTwoHop(
  request: RouteRequest,
  options: QuoteOptions = {},
): Promise<string | undefined> {
  const { fromChainId, toChainId, fromAddress } = request
  if (fromChainId === toChainId) return undefined
  const best = async (change: Partial<RouteRequest>) =>
    (await (options.engine ?? engine).quote({ ...request, ...change }, undefined, options.signal)).best
  for (const { address, decimals, symbol } of hubsFor(fromChainId, request.fromToken).slice(0, MOST_HUBS)) {
    const swap = await best({
      toChainId: fromChainId,
      toToken: address,
      toDecimals: decimals,
      toAddress: fromAddress,
    })
    const bridge =
      swap && (await best({ fromToken: address, fromDecimals: decimals, amountRaw: swap.outAmountRaw }))
    if (!bridge) continue
    const chain = chainById(fromChainId)?.name ?? fromChainId
    return routingT('routing.twoHop', { symbol, chain, out: formatAmount(quoteOutUi(bridge), 6) })
  }
  return undefined
}
