// Every reader gives an empty list for an unknown network and for any failure.

import { market } from '#config/deployment/market.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { tokenName } from '#portfolio/core/strangerText.ts'
import { inBatches } from '#portfolio/market/inBatches.ts'
import { GECKOTERMINAL_NETWORKS } from '#portfolio/market/serviceNetworks.ts'

import type { Candle, CandleRange, DiscoverRow, PoolTrade } from './core/discoverRow.ts'
import {
  type CandleQuery,
  type DiscoverFeed,
  type FeedOptions,
  GECKOTERMINAL_PATHS,
  POOL_DATA_PATHS,
  type PoolPaths,
} from './core/poolPaths.ts'
import { readCandles, readRows, readTrades } from './core/poolResources.ts'
import { judgeRows } from './judgeRows.ts'

/** Chain id to the service's network id, in the terminal's order. */
export const DISCOVER_NETWORKS = GECKOTERMINAL_NETWORKS

/**
 * `agg` times `limit` fills the range: 48 × 5 minutes are 4 hours, 96 × 15 minutes a day and 42 ×
 * 4 hours a week.
 */
const CANDLE_RANGES: Readonly<Record<CandleRange, CandleQuery>> = {
  '1H': { tf: 'minute', agg: 1, limit: 60 },
  '4H': { tf: 'minute', agg: 5, limit: 48 },
  '1D': { tf: 'minute', agg: 15, limit: 96 },
  '1W': { tf: 'hour', agg: 4, limit: 42 },
}

/**
 * The same `fetch` serves the question and the judgement after it, so a caller that passes its own
 * covers both.
 */
export async function getDiscoverFeed(
  chainId: string,
  feed: DiscoverFeed,
  options: FeedOptions = {},
  fetch: Fetch = serviceFetch.market,
): Promise<DiscoverRow[]> {
  return rowsIn(chainId, await ask(chainId, (paths) => paths.feed(feed, options), fetch), fetch)
}

export async function getPoolsByAddress(
  chainId: string,
  poolAddresses: readonly string[],
  fetch: Fetch = serviceFetch.market,
): Promise<DiscoverRow[]> {
  // A batch that fails becomes `undefined` in `ask` and costs only its own pools. The batches are
  // judged side by side, and `Promise.all` keeps their order.
  const answers = await inBatches(poolAddresses, (batch) =>
    ask(chainId, (paths) => paths.pools(batch), fetch),
  )
  return (await Promise.all(answers.map((answer) => rowsIn(chainId, answer, fetch)))).flat()
}

/**
 * The clock is read after the answer has come, so the ages don't lag by the time of the request.
 */
const rowsIn = (chainId: string, answer: unknown, fetch: Fetch) =>
  judgeRows(readRows(chainId, answer, Date.now()), fetch)

/** Oldest first. */
export async function getCandles(
  chainId: string,
  poolAddress: string,
  range: CandleRange = '1D',
  fetch: Fetch = serviceFetch.market,
): Promise<Candle[]> {
  // An empty address would give a path that names no pool, so nothing is asked.
  if (!poolAddress) return []
  return readCandles(await ask(chainId, (paths) => paths.candles(poolAddress, CANDLE_RANGES[range]), fetch))
}

/** Newest first. */
export async function getTrades(
  chainId: string,
  poolAddress: string,
  fetch: Fetch = serviceFetch.market,
): Promise<PoolTrade[]> {
  return poolAddress ? readTrades(await ask(chainId, (paths) => paths.trades(poolAddress), fetch)) : []
}

/** The venues of a network; an `id` is a feed's `dex` option. */
export async function getChainDexes(
  chainId: string,
  fetch: Fetch = serviceFetch.market,
): Promise<{ id: string; name: string }[]> {
  // The path is the same for both services and therefore isn't part of `PoolPaths`.
  const answer = await ask(chainId, () => 'dexes', fetch)
  return asList(asRecord(answer)['data']).flatMap((resource) => {
    const id = asText(asRecord(resource)['id'])
    // A venue without an id can't be used to narrow a feed and is dropped. One without a usable
    // name is shown by its id.
    return id ? { id, name: tokenName(asRecord(asRecord(resource)['attributes'])['name']) || id } : []
  })
}

/**
 * The readers above all go through here. A failed request ends as `undefined`, which they turn
 * into an empty list, so a caller can't tell a failure from a network without pools.
 */
async function ask(chainId: string, pathOf: (paths: PoolPaths) => string, fetch: Fetch): Promise<unknown> {
  // `hasOwn` and not a plain lookup, which would also find inherited names such as "constructor".
  if (!Object.hasOwn(DISCOVER_NETWORKS, chainId)) return undefined
  const { poolData, geckoTerminal } = market
  // Base and dialect both hang on `poolData` and have to change together: each service understands
  // only its own paths.
  const base = poolData || `${geckoTerminal}/api/v2/networks`
  const path = pathOf(poolData ? POOL_DATA_PATHS : GECKOTERMINAL_PATHS)
  return fetchJson(`${base}/${DISCOVER_NETWORKS[chainId]}/${path}`, { fetch }).catch(() => undefined)
}
