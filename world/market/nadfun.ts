import { parseEther } from 'viem'

import { DAY } from '#world/clock.ts'
import { TOKENS, type TokenPlace } from '#world/evm/tokens.ts'
import type { Service } from '#world/service.ts'
import type { Market } from './table.ts'

/** Monad's launchpad: tokens that trade on a bonding curve before they have a pool. */
export function nadFun(market: Market): Service {
  return ({ path, query }) => {
    const [, area, ...rest] = path.split('/')
    const address = rest.at(-1)?.toLowerCase()
    const token = TOKENS['monad']?.find((one) => one.onCurve && one.address.toLowerCase() === address)
    if (area === 'token' && rest.length === 1) return token ? Response.json(told(market, token)) : notFound()
    if (area !== 'trade' || rest[0] !== 'chart') return undefined
    return token ? Response.json(chart(market, token, query)) : notFound()
  }
}

const notFound = () => Response.json({ error: 'Token not found' }, { status: 404 })
const raw = (units: number) => parseEther(units.toFixed(6)).toString()

function told(market: Market, { address, symbol, name }: TokenPlace): object {
  const usd = market.usd(symbol) ?? 0
  const monUsd = market.usd('MON') ?? 1
  return {
    token_info: {
      token_id: address,
      name,
      symbol,
      image_uri: '',
      description: 'It glows.',
      version: 'V2',
      is_graduated: false,
      is_nsfw: false,
      created_at: Math.floor((market.now() - 3 * DAY) / 1_000),
      creator: { account_id: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' },
    },
    market_info: {
      market_type: 'V2_CURVE',
      quote_info: { quote_id: TOKENS['monad']?.[0]?.address, symbol: 'MON' },
      price_usd: String(usd),
      price_native: String(usd / monUsd),
      native_price: String(monUsd),
      reserve_native: raw(310_000),
      total_supply: raw(market.asset(symbol)?.supply ?? 0),
      volume: raw(48_000),
      holder_count: 214,
    },
  }
}

/** Candles in MON, the oldest first, each value in a list of its own. */
function chart(market: Market, { symbol }: TokenPlace, query: URLSearchParams): object {
  const step = Number.parseInt(query.get('interval') ?? '1') * 60
  const [from, to] = [Number(query.get('from')), Number(query.get('to'))]
  const t = Array.from({ length: Math.floor((to - from) / step) }, (_, at) => from + (at + 1) * step)
  const price = (seconds: number) =>
    (market.usd(symbol, seconds * 1_000) ?? 0) / (market.usd('MON', seconds * 1_000) ?? 1)
  const c = t.map(price)
  const o = t.map((seconds) => price(seconds - step))
  const [h, l] = [Math.max, Math.min].map((pick) => c.map((close, at) => pick(close, o[at] ?? close)))
  return { s: t.length > 0 ? 'ok' : 'no_data', t, o, h, l, c, v: t.map(() => raw(120)) }
}
