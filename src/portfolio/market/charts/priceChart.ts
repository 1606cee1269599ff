import { market } from '#config/deployment/market.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { fetchNadFunCandles } from '#portfolio/launchpads/nadFunMarket.ts'
import { GECKOTERMINAL_NETWORKS } from '#portfolio/market/serviceNetworks.ts'

export type ChartRange = '1H' | '1D' | '1W' | '1M'

export interface ChartPoint {
  /** Seconds. */
  t: number
  /** Dollars. */
  c: number
}

export interface ChartData {
  /** The oldest first. */
  points: readonly ChartPoint[]
  /** Percent from the first to the last. */
  changePct: number | null
  range: ChartRange
  /** "curve": from a launchpad, because the token has no pool yet. */
  source?: 'pool' | 'curve'
  /** A launchpad's chart goes back no further than this. */
  actualRange?: '1W'
}

const CANDLES: Readonly<Record<ChartRange, { timeframe: string; limit: number }>> = {
  '1H': { timeframe: 'minute', limit: 60 },
  '1D': { timeframe: 'hour', limit: 24 },
  '1W': { timeframe: 'hour', limit: 168 },
  '1M': { timeframe: 'day', limit: 30 },
}
const COINGECKO_DAYS: Readonly<Record<ChartRange, number>> = { '1H': 1, '1D': 1, '1W': 7, '1M': 30 }
const HOUR_S = 3600

/** Networks whose pools have prices and no charts. */
const WITHOUT_CHARTS: ReadonlySet<string> = new Set(['robinhood'])

export function tokenChartSupported(chainId: string): boolean {
  return Object.hasOwn(GECKOTERMINAL_NETWORKS, chainId) && !WITHOUT_CHARTS.has(chainId)
}

/**
 * The price of a token, or of a network's coin ("native"), from its foremost pool; on Monad else from its launchpad.
 * Null when it has neither. Throws when the service doesn't answer: that says nothing about the token.
 */
export async function getTokenChart(
  chainId: string,
  address: string,
  range: ChartRange,
  fetch: Fetch = serviceFetch.market,
): Promise<ChartData | null> {
  const pool = await getPriceChart(chainId, address, range, fetch)
  if (pool || chainId !== 'monad' || address === 'native') return pool
  return getCurveChart(address, range, fetch)
}

export async function getPriceChart(
  chainId: string,
  address: string,
  range: ChartRange,
  fetch: Fetch,
): Promise<ChartData | null> {
  const network = GECKOTERMINAL_NETWORKS[chainId]
  const token = address === 'native' ? tokensForChain(chainId)[0]?.priceAddress : address
  if (!network || !token || !tokenChartSupported(chainId)) return null
  const pool = await poolOf(network, token, fetch)
  if (!pool) return null
  const { timeframe, limit } = CANDLES[range]
  // Without the token's name the chart is that of the pool's first token.
  const query = `limit=${limit}&currency=usd&token=${token}`
  const answer = await askGeckoTerminal(`${network}/pools/${pool}/ohlcv/${timeframe}?${query}`, fetch)
  const candles = asList(asRecord(asRecord(answer)['attributes'])['ohlcv_list']).map(asList)
  const points = sorted(candles.map(([time, , , , close]) => ({ t: asNumber(time), c: asNumber(close) })))
  return points.length < 2 ? null : { points, changePct: changeOf(points), range, source: 'pool' }
}

/** By network and token; "" for a token that has no pool. */
const pools = new Map<string, string>()

async function poolOf(network: string, token: string, fetch: Fetch): Promise<string> {
  const key = `${network}:${token.toLowerCase()}`
  const known = pools.get(key)
  if (known !== undefined) return known
  const found = asList(await askGeckoTerminal(`${network}/tokens/${token}/pools?page=1`, fetch))
  const pool = asText(asRecord(asRecord(found[0])['attributes'])['address'])
  pools.set(key, pool)
  return pool
}

/** What it doesn't know it answers with 404: that is an answer, and a refusal is none. */
async function askGeckoTerminal(path: string, fetch: Fetch): Promise<unknown> {
  try {
    const url = `${market.geckoTerminal}/api/v2/networks/${path}`
    return asRecord(await fetchJson(url, { fetch }))['data']
  } catch (error) {
    if (error instanceof HttpError && error.status === 404) return undefined
    throw error
  }
}

async function getCurveChart(address: string, range: ChartRange, fetch: Fetch): Promise<ChartData | null> {
  const token = await fetchNadFunToken(address, fetch)
  if (!token?.monUsd || token.monUsd < 0) return null
  const read = range === '1M' ? '1W' : range
  const candles = await fetchNadFunCandles(address, read, { monUsd: token.monUsd, fetch })
  const points = sorted(candles).filter(({ c }) => c > 0)
  if (points.length === 0) return null
  return {
    points,
    changePct: points.length < 2 ? null : changeOf(points),
    range,
    source: 'curve',
    ...(read !== range && { actualRange: '1W' }),
  }
}

/** The price of a coin by CoinGecko's id. */
export async function getCoinGeckoChart(
  coinId: string,
  range: ChartRange,
  fetch: Fetch = serviceFetch.market,
): Promise<ChartData | null> {
  const query = `vs_currency=usd&days=${COINGECKO_DAYS[range]}`
  const url = `${market.coinGecko}/api/v3/coins/${coinId}/market_chart?${query}`
  const prices = asList(asRecord(await fetchJson(url, { fetch }))['prices']).map(asList)
  const day = sorted(
    prices.map(([time, price]) => ({ t: Math.trunc((asNumber(time) ?? 0) / 1000), c: asNumber(price) })),
  )
  const since = (day.at(-1)?.t ?? 0) - HOUR_S
  const hour = range === '1H' ? day.filter(({ t }) => t >= since) : []
  const points = hour.length >= 2 ? hour : day
  return points.length < 2 ? null : { points, changePct: changeOf(points), range }
}

function sorted(points: readonly { t: number | null; c: number | null }[]): ChartPoint[] {
  return points
    .flatMap(({ t, c }) => (t === null || c === null ? [] : [{ t, c }]))
    .toSorted((one, other) => one.t - other.t)
}

function changeOf(points: readonly ChartPoint[]): number | null {
  const [first, last] = [points[0]?.c ?? 0, points.at(-1)?.c ?? 0]
  return first > 0 ? ((last - first) / first) * 100 : null
}
