// The launchpad on Monad: tokens that trade on a bonding curve before they have a pool.

import { launchpads } from '#config/deployment/launchpads.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { times } from './times.ts'

/** A token as the launchpad knows it. Amounts are whole units; null is what it doesn't say. */
export interface NadFunToken {
  address: string
  name: string
  symbol: string
  imageUrl: string | null
  version: 'V1' | 'V2'
  /** It has left the curve and trades in a pool. */
  graduated: boolean
  priceUsd: number | null
  /** In MON. */
  priceNative: number | null
  /** Dollars for one MON. */
  monUsd: number | null
  reserveNative: number | null
  totalSupply: number | null
  volumeNative: number | null
  holderCount: number
  createdAtMs: number | null
}

/** Nothing for an address that the launchpad doesn't know; throws when it doesn't answer. */
export async function fetchNadFunToken(
  address: string,
  fetch: Fetch = serviceFetch.market,
  signal?: AbortSignal,
): Promise<NadFunToken | undefined> {
  try {
    return parseNadFunToken(await fetchJson(`${launchpads.nadFun}/token/${address}`, { fetch, signal }))
  } catch (error) {
    if (error instanceof HttpError && error.status === 404) return undefined
    throw error
  }
}

export function parseNadFunToken(item: unknown): NadFunToken | undefined {
  const info = asRecord(asRecord(item)['token_info'])
  const market = asRecord(asRecord(item)['market_info'])
  const [address, symbol] = [asText(info['token_id']), asText(info['symbol'])]
  if (!address || !symbol) return undefined
  const marketType = asText(market['market_type'])
  const created = asNumber(info['created_at'])
  return {
    address,
    symbol,
    name: asText(info['name']) || symbol,
    imageUrl: asText(info['image_uri']) || null,
    version: info['version'] === 'V2' || marketType.startsWith('V2') ? 'V2' : 'V1',
    graduated: info['is_graduated'] === true || marketType.endsWith('DEX'),
    priceUsd: asNumber(market['price_usd']),
    priceNative: asNumber(market['price_native']),
    monUsd: asNumber(market['native_price']),
    reserveNative: wholeUnits(market['reserve_native'] ?? market['reserve_quote']),
    totalSupply: wholeUnits(market['total_supply']),
    volumeNative: wholeUnits(market['volume']),
    holderCount: asNumber(market['holder_count']) ?? 0,
    createdAtMs: created === null ? null : created * 1000,
  }
}

export function nadFunPrice({ priceUsd, priceNative, monUsd }: NadFunToken): number | null {
  return priceUsd ?? times(priceNative, monUsd)
}

export const nadFunLiquidityUsd = ({ reserveNative, monUsd }: NadFunToken): number | null =>
  times(reserveNative, monUsd)

export const nadFunMarketCapUsd = (token: NadFunToken): number | null =>
  times(nadFunPrice(token), token.totalSupply)

export interface Candle {
  /** Seconds. */
  t: number
  o: number
  h: number
  l: number
  c: number
  v: number
}

/** How far back a chart goes, and how many minutes each of its candles covers. */
const CANDLE_SPANS = {
  '1H': { seconds: 3_600, minutes: 1 },
  '4H': { seconds: 14_400, minutes: 5 },
  '1D': { seconds: 86_400, minutes: 30 },
  '1W': { seconds: 604_800, minutes: 240 },
}

/** Oldest first, in dollars; without the price of MON in MON. */
export async function fetchNadFunCandles(
  token: string,
  range: keyof typeof CANDLE_SPANS,
  {
    monUsd,
    fetch = serviceFetch.market,
    nowMs = Date.now(),
  }: { monUsd?: number | null; fetch?: Fetch; nowMs?: number } = {},
): Promise<Candle[]> {
  const { seconds, minutes } = CANDLE_SPANS[range]
  const to = Math.floor(nowMs / 1000)
  const answer = await fetchJson(
    `${launchpads.nadFun}/trade/chart/${token}?from=${to - seconds}&to=${to}&interval=${minutes}m`,
    { fetch },
  )
  const chart = asRecord(answer)
  if (chart['s'] === 'no_data') return []
  const price = monUsd && monUsd > 0 ? monUsd : 1
  const column = (name: string, at: number) => (asNumber(asList(chart[name])[at]) ?? 0) * price
  return asList(chart['t']).map((time, at) => ({
    t: Number(time),
    o: column('o', at),
    h: column('h', at),
    l: column('l', at),
    c: column('c', at),
    v: column('v', at) / 1e18,
  }))
}

/** Everything on the launchpad has 18 decimals. */
function wholeUnits(raw: unknown): number | null {
  const number = asNumber(raw)
  return number === null ? null : number / 1e18
}
