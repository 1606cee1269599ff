/*
 * Serves a launchpad's token lists, details, charts, swaps and holders from an index of tokens
 * that the caller may supply. Each GET request loads the index, finds or ranks tokens in it, and
 * hands them to a function that writes the reply's shape. Inside, amounts are whole units and
 * times are milliseconds; `raw` and `seconds` convert them on the way out. Prices are held in MON
 * and become dollars through the market.
 */
import { parseEther } from 'viem'

import { DAY } from '#world/clock.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import type { Service } from '#world/service.ts'
import type { Market } from './table.ts'

/** What the launchpad's indexer knows of a token. Amounts are whole units, times milliseconds. */
export interface IndexedToken {
  address: string
  name: string
  symbol: string
  version: 'V1' | 'V2'
  graduated: boolean
  creator: string
  createdAt: number
  /** image_uri, description, website, twitter, telegram */
  metadata: Readonly<Record<string, unknown>>
  /**
   * MON for one whole token at a time in milliseconds. The chart asks for many past moments, so it
   * must answer for those too.
   */
  monPrice: (at: number) => number
  reserveMon: number
  supply: number
  /**
   * Held apart from the length of `holders`, which may list fewer: the table's tokens count 214
   * and list none.
   */
  holderCount: number
  holders: readonly { address: string; balance: number }[]
  /** Oldest first. */
  swaps: readonly { hash: string; at: number; isBuy: boolean; tokens: number; mon: number }[]
}

/**
 * Minutes, kept as text because they are compared with the query as it comes.
 */
const RESOLUTIONS = ['1', '5', '15', '30', '60', '240']

/** The API of Monad's launchpad. Without the feature `nadFun` it knows the table's curve tokens, which can't be traded. */
export function nadFun(
  market: Market,
  index: () => Promise<readonly IndexedToken[]> = async () => tableTokens(market),
): Service {
  return async ({ method, path, query }) => {
    if (method !== 'GET') return undefined
    // "/token/metadata/0xa" gives the area "token", the kind "metadata" and the address. In a
    // search the second place holds the words instead.
    const [, area, kind = '', address = ''] = path.split('/')
    const tokens = await index()
    const limit = Number(query.get('limit') ?? 10)
    const list = (some: readonly IndexedToken[]) => ({
      tokens: some.map((token) => record(market, token)),
      total_count: some.length,
    })
    // The highest rank comes first, and the cut to `limit` follows the sort, so it keeps the top
    // ones. The index is readonly, hence the sorted copy.
    const ordered = (rank: (token: IndexedToken) => number) =>
      Response.json(list(tokens.toSorted((one, other) => rank(other) - rank(one)).slice(0, limit)))
    // `answer` runs only for a token that was found, so the functions behind it needn't handle a
    // missing one.
    const about = (answer: (token: IndexedToken) => object) => {
      const token = tokens.find((one) => one.address.toLowerCase() === address.toLowerCase())
      return token
        ? Response.json(answer(token))
        : Response.json({ error: 'Token not found' }, { status: 404 })
    }
    if (area === 'search') {
      const wanted = decodeURIComponent(kind).toLowerCase()
      const found = tokens.filter(({ name, symbol }) => `${name} ${symbol}`.toLowerCase().includes(wanted))
      return Response.json({ token_result: list(found) })
    }
    switch (`${area}/${kind}`) {
      case 'token/metadata':
        return about((token) => record(market, token))
      case 'order/creation_time':
        return ordered(({ createdAt }) => createdAt)
      case 'order/market_cap':
        // Value in MON is enough here: one MON price would multiply every token alike and leave
        // the order as it is.
        return ordered(({ monPrice, supply }) => monPrice(market.now()) * supply)
      case 'trade/chart':
        return about((token) => chart(token, query))
      case 'trade/swap-history':
        return about((token) => swapHistory(market, token, limit))
      case 'trade/holder':
        return about((token) => holderList(token, limit))
      default:
        return undefined
    }
  }
}

function tableTokens(market: Market): IndexedToken[] {
  return (TOKENS['monad'] ?? [])
    .filter(({ onCurve }) => onCurve)
    .map(({ address, name, symbol }) => ({
      address,
      name,
      symbol,
      version: 'V2',
      graduated: false,
      creator: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
      createdAt: market.now() - 3 * DAY,
      metadata: { description: 'It glows.' },
      // Two dollar prices of the same moment make a price in MON: 0.02 over 0.5 is 0.04. A token
      // without a price is worth 0.
      monPrice: (at) => (market.usd(symbol, at) ?? 0) / (market.usd('MON', at) ?? 1),
      reserveMon: 310_000,
      supply: market.asset(symbol)?.supply ?? 0,
      holderCount: 214,
      holders: [],
      swaps: [],
    }))
}

/**
 * Fixed decimals keep small numbers out of exponent form, which parseEther doesn't read. 1.5
 * becomes "1500000000000000000", and what rounds to zero at six decimals becomes "0".
 */
const raw = (units: number) => parseEther(units.toFixed(6)).toString()
const seconds = (ms: number) => Math.floor(ms / 1_000)
const volumeOf = (swaps: IndexedToken['swaps']) => raw(swaps.reduce((sum, { mon }) => sum + mon, 0))

function record(market: Market, token: IndexedToken): object {
  const { address, name, symbol, version, graduated } = token
  const price = token.monPrice(market.now())
  const monUsd = market.usd('MON') ?? 1
  // The order of the spread matters: metadata can replace the empty `image_uri`, but not the
  // address, name or state that follow it.
  return {
    token_info: {
      image_uri: '',
      ...token.metadata,
      token_id: address,
      name,
      symbol,
      version,
      is_graduated: graduated,
      is_nsfw: false,
      created_at: seconds(token.createdAt),
      creator: { account_id: token.creator },
    },
    market_info: {
      market_type: `${version === 'V2' ? 'V2_' : ''}${graduated ? 'DEX' : 'CURVE'}`,
      quote_info: { quote_id: TOKENS['monad']?.[0]?.address, symbol: 'MON' },
      price_usd: String(price * monUsd),
      price_native: String(price),
      native_price: String(monUsd),
      reserve_native: raw(token.reserveMon),
      total_supply: raw(token.supply),
      volume: volumeOf(token.swaps),
      holder_count: token.holderCount,
      fee_info: { curve_protocol_fee_rate: 100 },
    },
  }
}

/** Candles in MON, the oldest first, each value in a list of its own. Like the real API it ignores `interval`. */
function chart({ monPrice, swaps, createdAt }: IndexedToken, query: URLSearchParams): object {
  // A resolution that isn't in the list falls back to five minutes; "15" gives 900,000 ms.
  const step = Number(RESOLUTIONS.find((one) => one === query.get('resolution')) ?? 5) * 60_000
  // The query counts in seconds. One is added to `to` so that the whole of that second is inside
  // the range.
  const [from, to] = [Number(query.get('from')) * 1_000, (Number(query.get('to')) + 1) * 1_000]
  // Steps are counted back from the end, and a part of a step at the beginning is left out. From 0
  // to 899 at five minutes, the end is 900,000 and the starts are 600,000, 300,000 and 0, then
  // turned round. A candle stays if it ends at or after the token's creation.
  const starts = Array.from({ length: Math.floor((to - from) / step) }, (_, at) => to - (at + 1) * step)
    .filter((start) => start + step >= createdAt)
    .toReversed()
  const o = starts.map(monPrice)
  const c = starts.map((start) => monPrice(start + step))
  // High and low are the larger and the smaller of open and close; prices between the two moments
  // aren't looked at.
  const [h, l] = [Math.max, Math.min].map((pick) => c.map((close, at) => pick(close, o[at] ?? close)))
  // The start is left out and the end is counted, so a swap on the border of two candles belongs
  // to the earlier one alone.
  const v = starts.map((start) => volumeOf(swaps.filter(({ at }) => at > start && at <= start + step)))
  return { s: starts.length > 0 ? 'ok' : 'no_data', t: starts.map(seconds), o, h, l, c, v }
}

function swapHistory(market: Market, { swaps }: IndexedToken, limit: number): object {
  // Swaps are stored oldest first, so they must be turned round before the cut, or the reply would
  // hold the oldest ones.
  const latest = swaps.toReversed().slice(0, limit)
  return {
    swaps: latest.map(({ hash, at, isBuy, tokens, mon }) => ({
      swap_info: {
        event_type: isBuy ? 'BUY' : 'SELL',
        native_amount: raw(mon),
        token_amount: raw(tokens),
        value: String(mon * (market.usd('MON', at) ?? 0)),
        transaction_hash: hash,
        created_at: seconds(at),
      },
    })),
    total_count: swaps.length,
  }
}

function holderList({ holders, holderCount }: IndexedToken, limit: number): object {
  const largest = holders.toSorted((one, other) => other.balance - one.balance).slice(0, limit)
  return {
    holders: largest.map(({ address, balance }) => ({
      account_info: { account_id: address, nickname: address.toLowerCase() },
      balance_info: { balance: raw(balance) },
    })),
    total_count: holderCount,
  }
}
