import { getAddress } from 'viem'

import { readHeldCoin } from '#chains/evm/monadKeeps.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { PENDLE_API_BASE, PENDLE_CHAIN_ID } from '#config/deployment/yields.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { fetchJson, HttpError, type HttpOptions } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'

import { checkConvertRoute, type ConvertQuote, type ConvertRequest } from './checkConvertRoute.ts'
import {
  NATIVE_TOKEN_ADDRESS,
  parsePendleMarket,
  type PendleMarket,
  type PendleToken,
} from './core/pendleMarket.ts'

async function ask(path: string, options: HttpOptions): Promise<unknown> {
  try {
    return await fetchJson(PENDLE_API_BASE + path, options)
  } catch (error) {
    if (!(error instanceof HttpError)) throw error
    const { message } = asRecord(attempt((): unknown => JSON.parse(error.text)))
    const reason = [message].flat().map(asText).join('; ')
    throw reason
      ? new ServiceRefusal('Pendle', reason)
      : new Error(`Pendle API ${error.status}`, { cause: error })
  }
}

/** The live markets, the most liquid first. */
export async function fetchPendleMarkets(fetch: Fetch = serviceFetch.route): Promise<PendleMarket[]> {
  const { results } = asRecord(await ask(`/v1/${PENDLE_CHAIN_ID}/markets?limit=50`, { fetch }))
  // What is held is looked for in these markets.
  if (!Array.isArray(results)) throw new TypeError('Pendle gave no list of markets.')
  return asList(results)
    .flatMap((entry) => parsePendleMarket(entry, Date.now()) ?? [])
    .toSorted((a, b) => b.liquidityUsd - a.liquidityUsd)
}

export async function quoteConvert(
  request: ConvertRequest,
  signal?: AbortSignal,
  fetch: Fetch = serviceFetch.route,
): Promise<ConvertQuote> {
  const body = {
    receiver: getAddress(request.owner),
    slippage: request.slippageBps / 10_000,
    inputs: [{ token: request.tokenIn.toLowerCase(), amount: String(request.amountInRaw) }],
    outputs: [request.tokenOut.toLowerCase()],
    enableAggregator: true,
    additionalData: 'impliedApy',
  }
  const answer = await ask(`/v3/sdk/${PENDLE_CHAIN_ID}/convert`, { fetch, body, signal, timeoutMs: 20_000 })
  return checkConvertRoute(answer, request)
}

export const readPendleHeld = (chain: ChainDescriptor, owner: Hex, token: PendleToken) =>
  readHeldCoin(chain, owner, {
    ...token,
    address: token.address === NATIVE_TOKEN_ADDRESS ? 'native' : token.address,
  })

/** Balances in base units. */
export interface PendleHolding {
  readonly market: PendleMarket
  readonly pt: bigint
  readonly yt: bigint
}

/** `isWhole` is false when one of the markets couldn't be read. */
export async function pendleHoldings(
  chain: ChainDescriptor,
  owner: string,
  markets: readonly PendleMarket[],
): Promise<{ holdings: PendleHolding[]; isWhole: boolean }> {
  const reads = await Promise.allSettled(
    markets.map(async (market) => {
      const [pt, yt] = await Promise.all([
        readTokenBalance(chain, owner, market.pt.address),
        readTokenBalance(chain, owner, market.yt.address),
      ])
      return { market, pt, yt }
    }),
  )
  const known = reads.flatMap((read) => (read.status === 'fulfilled' ? [read.value] : []))
  return { holdings: known.filter(({ pt, yt }) => pt + yt > 0n), isWhole: known.length === markets.length }
}
