import { market } from '#config/deployment/market.ts'
import { networks } from '#config/deployment/networks.ts'
import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { withTimeout } from '#lib/withTimeout.ts'

export interface MajorTokenData {
  /** In dollars. */
  price: number
  /** In percent. */
  change24h: number | null
  change7d: number | null
  change30d: number | null
  /** The price over the last seven days, oldest first. */
  spark: readonly number[]
}

/** CoinGecko's ids of the large coins, by upper-case symbol. A wrapped coin is worth its coin. */
export const MAJOR_COINGECKO_IDS: Readonly<Record<string, string>> = Object.fromEntries(
  [...Object.values(networks).map(({ coin }) => coin), { symbol: 'BTC', market: 'bitcoin' }].flatMap(
    ({ symbol, market }) => (market ? [symbol, `W${symbol}`].map((one) => [one.toUpperCase(), market]) : []),
  ),
)

export type MajorTokens = ReadonlyMap<string, MajorTokenData>

const FRESH_MS = 60_000
/** Later, whoever needs a price has to ask somebody else. */
const OLDEST_MS = 15 * 60_000
/** Nobody waits longer than this where the service told a price lately. */
const RECENT_MS = 3000
/** One request is for all who ask meanwhile, also where the service refuses it. */
const ASKED_MS = 5000

const NOTHING: MajorTokens = new Map()

export type MajorTokenFeed = (fetch?: Fetch) => Promise<MajorTokens>

/** A feed with a memory of its own. Never rejects: while the service is silent it gives what it said lately, or nothing. */
export function majorTokenFeed(): MajorTokenFeed {
  let last: { at: number; data: MajorTokens } | undefined
  let asking: { at: number; answer: Promise<MajorTokens> } | undefined
  const ask = async (fetch: Fetch, at: number): Promise<MajorTokens> => {
    const data = await askCoinGecko(fetch).catch(() => NOTHING)
    if (data.size > 0) last = { at, data }
    return data
  }
  return async (fetch = serviceFetch.market) => {
    const now = Date.now()
    if (last && now - last.at < FRESH_MS) return last.data
    const recent = last && now - last.at < OLDEST_MS ? last.data : NOTHING
    if (!asking || now - asking.at >= ASKED_MS) asking = { at: now, answer: ask(fetch, now) }
    const told = asking.answer.then((data) => (data.size > 0 ? data : recent))
    // What comes later is there for the next.
    return recent.size > 0 ? withTimeout(told, RECENT_MS, recent) : told
  }
}

const feeds = new WeakMap<Fetch, MajorTokenFeed>()

/** By upper-case symbol. The page has one feed, and so has each other way to the service. */
export const getMajorTokenData: MajorTokenFeed = (fetch = serviceFetch.market) => {
  const feed = feeds.get(fetch) ?? majorTokenFeed()
  feeds.set(fetch, feed)
  return feed(fetch)
}

export async function getMajorTokenPrices(fetch?: Fetch): Promise<Map<string, number>> {
  return new Map(Array.from(await getMajorTokenData(fetch), ([symbol, { price }]) => [symbol, price]))
}

async function askCoinGecko(fetch: Fetch): Promise<MajorTokens> {
  const ids = [...new Set(Object.values(MAJOR_COINGECKO_IDS))].join(',')
  const query = `vs_currency=usd&ids=${ids}&sparkline=true&price_change_percentage=24h,7d,30d`
  const answer = await fetchJson(`${market.coinGecko}/api/v3/coins/markets?${query}`, { fetch })
  const coins = new Map(
    asList(answer)
      .filter(isRecord)
      .map((coin) => [coin['id'], readCoin(coin)]),
  )
  return new Map(
    Object.entries(MAJOR_COINGECKO_IDS).flatMap(([symbol, id]) => {
      const data = coins.get(id)
      return data ? [[symbol, data] as const] : []
    }),
  )
}

function readCoin(coin: Record<string, unknown>): MajorTokenData | undefined {
  const price = asNumber(coin['current_price'])
  if (price === null || price <= 0) return undefined
  return {
    price,
    change24h: asNumber(coin['price_change_percentage_24h']),
    change7d: asNumber(coin['price_change_percentage_7d_in_currency']),
    change30d: asNumber(coin['price_change_percentage_30d_in_currency']),
    spark: asList(asRecord(coin['sparkline_in_7d'])['price']).filter((usd) => typeof usd === 'number'),
  }
}
