/*
 * Gives prices and token details for the mints named in a request, both taken from MINTS and the
 * price table. The wanted addresses are picked out first, and the path then decides which of the
 * two shapes they are put in.
 */
import { DAY } from '#world/clock.ts'
import type { Service } from '#world/service.ts'
import { MINTS } from '#world/solana/mints.ts'
import type { Market } from './table.ts'

/**
 * Added to price replies alone; search replies are made from MINTS.
 */
const SOL = { address: 'So11111111111111111111111111111111111111112', symbol: 'SOL', decimals: 9 }

/** Jupiter's prices and token search. `scaling` has the share multipliers of stocks, by symbol. */
export function jupiterData(market: Market, scaling: Readonly<Record<string, object>> = {}): Service {
  return ({ path, query }) => {
    // `ids` wins over `query`. Addresses are compared whole and with their case, which matters in
    // base58.
    const wanted = (query.get('ids') ?? query.get('query') ?? '').split(',')
    const found = MINTS.filter(({ address }) => wanted.includes(address))
    if (path === '/price/v3')
      return Response.json(
        Object.fromEntries(
          [...found, ...(wanted.includes(SOL.address) ? [SOL] : [])].map(({ address, symbol, decimals }) => [
            address,
            { usdPrice: market.usd(symbol), decimals, scaledUiConfig: scaling[symbol] },
          ]),
        ),
      )
    if (path !== '/tokens/v2/search') return undefined
    return Response.json(
      found.map(({ address, name, symbol, decimals, onCurve }) => {
        // Without a supply or a price the value is 0, not an error. A value of 1,000,000 gives a
        // liquidity of 200,000.
        const circSupply = market.asset(symbol)?.supply ?? 0
        const mcap = circSupply * (market.usd(symbol) ?? 0)
        const createdAt = new Date(market.now() - DAY / 2).toISOString()
        // For a mint that isn't on the curve this is falsy, and spreading it adds no fields.
        const launch = onCurve && { launchpad: 'pump.fun', createdAt }
        return { id: address, name, symbol, decimals, circSupply, mcap, liquidity: mcap / 5, ...launch }
      }),
    )
  }
}
