import { DAY } from '#world/clock.ts'
import type { Service } from '#world/service.ts'
import { MINTS } from '#world/solana/mints.ts'
import type { Market } from './table.ts'

/** Solana's launchpad: coins that trade on a bonding curve before they have a pool. */
export function pumpFun(market: Market): Service {
  return ({ path }) => {
    const [, area, mint, ...rest] = path.split('/')
    if (area !== 'coins-v2' || rest.length > 0) return undefined
    const coin = MINTS.find((one) => one.onCurve && one.address === mint)
    // The service has no body for a coin that it doesn't know.
    if (!coin) return new Response('', { headers: { 'content-type': 'application/json' } })
    const { symbol, name, decimals } = coin
    const supply = market.asset(symbol)?.supply ?? 0
    return Response.json({
      mint,
      name,
      symbol,
      image_uri: '',
      complete: false,
      raydium_pool: null,
      total_supply: supply * 10 ** decimals,
      usd_market_cap: supply * (market.usd(symbol) ?? 0),
      created_timestamp: market.now() - DAY / 2,
      twitter: null,
      telegram: null,
      website: null,
    })
  }
}
