/*
 * Asks the venue for markets, mid prices and candles, and reshapes the replies. Questions for each
 * exchange go out together through `askEachDex`, and the answers are matched to `HL_DEXES` by
 * position, since nothing in them is read to tell whose they are. The numbering of the exchanges
 * is kept for the life of the module and the categories for an hour, shared by all callers.
 * `fetchMarkets` and `fetchMids` bear the loss of one exchange, while `fetchCandles` passes its
 * failure on.
 */
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { HL_DEXES } from '#trading/hyperliquid/core/constants.ts'
import { type HlMarkets, marketsOf } from '#trading/hyperliquid/core/markets.ts'

import { hlInfo } from './hlPost.ts'
import { unreadable } from './replies.ts'
import { clientT as t } from './texts.ts'

const CATEGORIES_KEPT_MS = 3_600_000

/**
 * Set only once every name was found, so a failed lookup is tried again at the next call.
 */
let dexIndex: ReadonlyMap<string, number> | undefined
let categories: { byCoin: ReadonlyMap<string, string>; atMs: number } | undefined

/** The same question to every exchange, in the order of `HL_DEXES`. */
export function askEachDex(body: object, fetch?: Fetch): Promise<unknown>[] {
  // The main exchange's empty name is falsy, so its body gets no `dex` key at all, while the other
  // one's gets `dex: 'xyz'`.
  return HL_DEXES.map((dex) => hlInfo({ ...body, ...(dex && { dex }) }, fetch))
}

async function loadPerpDexIndex(fetch?: Fetch): Promise<ReadonlyMap<string, number>> {
  if (dexIndex) return dexIndex
  const names = asList(await hlInfo({ type: 'perpDexs' }, fetch)).map((dex) => asRecord(dex)['name'])
  const found = HL_DEXES.map((name) => {
    const index = name === '' ? 0 : names.indexOf(name)
    // The first is the main exchange, whose markets are numbered otherwise: an order would go to another market.
    if (name !== '' && index < 1) throw new UserError(t('dexGone', { name }))
    return [name, index] as const
  })
  return (dexIndex = new Map(found))
}

async function loadPerpCategories(fetch?: Fetch): Promise<ReadonlyMap<string, string>> {
  if (categories && Date.now() - categories.atMs < CATEGORIES_KEPT_MS) return categories.byCoin
  // A failed request counts as an empty list: categories only refine the class of a market, and
  // the markets can load without them.
  const pairs = asList(await hlInfo({ type: 'perpCategories' }, fetch).catch(() => [])).map(asList)
  const byCoin = new Map(pairs.map(([coin, category]) => [asText(coin), asText(category)]))
  // An empty result isn't kept, or markets would go without categories for an hour.
  if (byCoin.size > 0) categories = { byCoin, atMs: Date.now() }
  return byCoin
}

/** Reads the exchanges that answer; `problem` is why another is missing. Throws when none does. */
export async function fetchMarkets(fetch?: Fetch): Promise<HlMarkets & { problem?: unknown }> {
  // Started once, ahead of the lists, so that one request serves every exchange and runs beside
  // theirs.
  const byCoin = loadPerpCategories(fetch)
  const lists = await Promise.allSettled(
    askEachDex({ type: 'metaAndAssetCtxs' }, fetch).map(async (answer, at) => {
      const dex = HL_DEXES[at] ?? ''
      // The main exchange takes 0 without a lookup, so a failing lookup costs only the named
      // exchange its markets.
      const [index = 0, listed] = await Promise.all([
        dex === '' ? 0 : loadPerpDexIndex(fetch).then((indexes) => indexes.get(dex)),
        answer,
      ])
      const [meta, ctxs] = asList(listed)
      const { universe } = asRecord(meta)
      if (!Array.isArray(universe) || !Array.isArray(ctxs)) throw unreadable()
      return marketsOf(dex, index, { universe, ctxs }, await byCoin)
    }),
  )
  const read = lists.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []))
  const failed = lists.find((one) => one.status === 'rejected')
  if (failed && read.length === 0) throw failed.reason
  return {
    markets: read.flatMap(({ markets }) => markets),
    ctxs: new Map(read.flatMap(({ ctxs }) => [...ctxs])),
    ...(failed && { problem: failed.reason }),
  }
}

/** By coin. An exchange that doesn't answer adds none. */
export async function fetchMids(fetch?: Fetch): Promise<ReadonlyMap<string, number>> {
  const answers = await Promise.all(
    askEachDex({ type: 'allMids' }, fetch).map((one) => one.catch(() => ({}))),
  )
  const mids = answers.flatMap((one) => Object.entries(asRecord(one)))
  // A price that is 0 or can't be read is dropped, so a coin is either absent or has a price above
  // 0.
  return new Map(mids.map(([coin, mid]) => [coin, asNumber(mid) ?? 0] as const).filter(([, mid]) => mid > 0))
}

export async function fetchCandles(
  coin: string,
  interval: string,
  startTime: number,
  endTime: number,
  fetch?: Fetch,
) {
  const answer = await hlInfo({ type: 'candleSnapshot', req: { coin, interval, startTime, endTime } }, fetch)
  const candles = asList(answer).map((candle) => {
    const of = (name: string) => asNumber(asRecord(candle)[name]) ?? 0
    return { t: of('t'), o: of('o'), h: of('h'), l: of('l'), c: of('c'), v: of('v') }
  })
  // Oldest first, whatever the order of the reply.
  return candles.toSorted((a, b) => a.t - b.t)
}
