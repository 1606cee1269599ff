// Each reader throws when the request itself fails.

import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { tokenName } from '#portfolio/core/strangerText.ts'
import {
  type Candle,
  type CandleRange,
  type DiscoverRow,
  hoursSince,
  type PoolTrade,
} from '#portfolio/pools/core/discoverRow.ts'

import type { NadFunHolder } from './core/nadFunConcentration.ts'
import {
  nadFunLiquidityUsd,
  nadFunMarketCapUsd,
  type NadFunToken,
  nadFunVenueId,
  parseNadFunToken,
  wholeUnits,
} from './core/nadFunToken.ts'
import { askNadFun, type NadFunRequest } from './nadFunApi.ts'

/**
 * `limit` is taken out by each reader, and the rest goes on to askNadFun as the request's options.
 */
interface ListRequest extends NadFunRequest {
  limit?: number
}

const FEED_PATHS = { new: 'creation_time', marketCap: 'market_cap' }

export async function nadFunFeed(
  order: keyof typeof FEED_PATHS,
  { limit = 30, ...request }: ListRequest = {},
): Promise<NadFunToken[]> {
  // The limit is used twice: as the page size asked of the API and as a cap on what is kept.
  return tokensOf(await askNadFun(`/order/${FEED_PATHS[order]}?page=1&limit=${limit}`, request), limit)
}

export async function searchNadFunTokens(
  query: string,
  { limit = 12, ...request }: ListRequest = {},
): Promise<NadFunToken[]> {
  // A URL parser resolves this segment, encoded or not.
  if (query === '..') return []
  // The search path carries no limit, so only tokensOf shortens this list.
  const answer = await askNadFun(`/search/${encodeURIComponent(query)}`, request)
  return tokensOf(asRecord(answer)['token_result'], limit)
}

function tokensOf(list: unknown, limit: number): NadFunToken[] {
  // Items that don't parse are dropped before the cut, so they take no place from valid ones.
  return asList(asRecord(list)['tokens'])
    .flatMap((item) => parseNadFunToken(item) ?? [])
    .slice(0, limit)
}

export async function nadFunDiscoverRows(
  order: keyof typeof FEED_PATHS,
  request: ListRequest = {},
): Promise<DiscoverRow[]> {
  const tokens = await nadFunFeed(order, request)
  // One reading of the clock for all rows, taken after the answer, so their ages are comparable.
  const nowMs = Date.now()
  return tokens.map((token) => nadFunDiscoverRow(token, nowMs))
}

export function nadFunDiscoverRow(token: NadFunToken, nowMs: number): DiscoverRow {
  // The token's address serves as the pool's too. Volume, changes and trade counts are constant
  // zeros, not figures read from the token. A token without a creation time is dated now, which
  // makes it look new.
  return {
    chainId: 'monad',
    poolAddress: token.address,
    tokenAddress: token.address,
    pair: `${token.symbol} / MON`,
    symbol: token.symbol,
    priceUsd: token.priceUsd ?? 0,
    liquidityUsd: nadFunLiquidityUsd(token) ?? 0,
    volume24h: 0,
    change5m: 0,
    change1h: 0,
    change24h: 0,
    buys24h: 0,
    sells24h: 0,
    fdv: nadFunMarketCapUsd(token),
    marketCap: nadFunMarketCapUsd(token),
    ageHours: hoursSince(token.createdAtMs ?? nowMs, nowMs),
    dex: nadFunVenueId(token),
    imageUrl: token.imageUrl,
  }
}

/** How far back a chart goes, and how many minutes each of its candles covers. */
const CANDLE_SPANS: Readonly<Record<CandleRange, { seconds: number; minutes: number }>> = {
  '1H': { seconds: 3_600, minutes: 1 },
  '4H': { seconds: 14_400, minutes: 5 },
  '1D': { seconds: 86_400, minutes: 30 },
  '1W': { seconds: 604_800, minutes: 240 },
}

/** Oldest first, in dollars; in MON without `monUsd`. */
export async function fetchNadFunCandles(
  token: string,
  range: CandleRange = '1D',
  { monUsd, nowMs = Date.now(), ...request }: NadFunRequest & { monUsd?: number | null; nowMs?: number } = {},
): Promise<Candle[]> {
  const { seconds, minutes } = CANDLE_SPANS[range]
  // Whole seconds: for '1D', `from` is `to` minus 86,400. Both are part of the path, which is the
  // key of askNadFun's memory, so with the default clock an answer is reused only within the same
  // second.
  const to = Math.floor(nowMs / 1000)
  // The API documents only `resolution`, and falls back to 5 minutes without it.
  const query = `from=${to - seconds}&to=${to}&interval=${minutes}m&resolution=${minutes}`
  const chart = asRecord(await askNadFun(`/trade/chart/${encodeURIComponent(token)}?${query}`, request))
  if (chart['s'] === 'no_data') return []
  // A null, zero or negative rate becomes 1, which leaves the figures in MON instead of wiping
  // them out.
  const rate = monUsd && monUsd > 0 ? monUsd : 1
  // The chart comes as parallel columns, so one index picks the same candle from each. A missing
  // value becomes 0.
  const price = (column: string, at: number) => (asNumber(asList(chart[column])[at]) ?? 0) * rate
  // Prices are already in whole units, but volume is a raw amount: 2 × 10^18 at 0.05 dollars for
  // one MON gives 0.1.
  return asList(chart['t']).map((time, at) => ({
    t: asNumber(time) ?? 0,
    o: price('o', at),
    h: price('h', at),
    l: price('l', at),
    c: price('c', at),
    v: (wholeUnits(asList(chart['v'])[at]) ?? 0) * rate,
  }))
}

export async function fetchNadFunSwaps(
  token: string,
  { limit = 30, ...request }: ListRequest = {},
): Promise<PoolTrade[]> {
  const path = `/trade/swap-history/${encodeURIComponent(token)}?page=1&limit=${limit}`
  return asList(asRecord(await askNadFun(path, request))['swaps']).flatMap((entry) => {
    const swap = asRecord(asRecord(entry)['swap_info'])
    const hash = asText(swap['transaction_hash'])
    // A swap without a transaction hash is left out, as flatMap flattens the empty list away.
    if (!hash) return []
    const amount = wholeUnits(swap['token_amount']) ?? 0
    const amountUsd = asNumber(swap['value']) ?? 0
    // Seconds become milliseconds, and whatever isn't SELL counts as a buy, a missing type
    // included. The price is the swap's own: 5 dollars for 1,000 tokens is 0.005, and an amount of
    // 0 gives 0 instead of a division by zero. `tx` keeps `0x` and eight digits, too few to look
    // the transaction up by.
    return {
      at: (asNumber(swap['created_at']) ?? 0) * 1000,
      kind: asText(swap['event_type']).toUpperCase() === 'SELL' ? 'sell' : 'buy',
      amountUsd,
      priceUsd: amount > 0 ? amountUsd / amount : 0,
      tx: hash.slice(0, 10),
    }
  })
}

/** The largest first; null when the answer has no list. */
export async function fetchNadFunHolders(
  token: string,
  { limit = 10, ...request }: ListRequest = {},
): Promise<{ holders: NadFunHolder[]; totalHolders: number } | null> {
  const path = `/trade/holder/${encodeURIComponent(token)}?page=1&limit=${limit}`
  const answer = asRecord(await askNadFun(path, request))
  // Keeps a malformed answer apart from an empty list, which gives no holders and no null.
  if (!Array.isArray(answer['holders'])) return null
  // Sorted here as well, so the promised order doesn't depend on the API. holderOf gives an empty
  // address when the entry has none, and the filter removes those.
  const holders = asList(answer['holders'])
    .map(holderOf)
    .filter(({ address }) => address)
    .toSorted((one, other) => other.balance - one.balance)
  // The count covers holders beyond this page. Without it, the number listed is the best known
  // minimum.
  return { holders, totalHolders: asNumber(answer['total_count']) ?? holders.length }
}

function holderOf(entry: unknown): NadFunHolder {
  const account = asRecord(asRecord(entry)['account_info'])
  const held = asRecord(asRecord(entry)['balance_info'])
  const address = asText(account['account_id'])
  // An account whose nickname is just its address, in whatever letter case, counts as having none.
  const isUnnamed = asText(account['nickname']).toLowerCase() === address.toLowerCase()
  // `total_balance` wins over `balance` where both exist. Raw amounts become whole tokens, so 95 ×
  // 10^24 is 95 million, and an unreadable balance is 0.
  return {
    address,
    nickname: (!isUnnamed && tokenName(account['nickname'])) || null,
    balance: wholeUnits(held['total_balance'] ?? held['balance']) ?? 0,
  }
}
