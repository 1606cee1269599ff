import type { Market } from '#world/market/table.ts'
import type { Service } from '#world/service.ts'

/** What the intents network trades: a token, its contract (none for a chain's coin) and its decimals. */
const TOKENS: readonly (readonly [chain: string, symbol: string, decimals: number, contract?: string])[] = [
  ['near', 'wNEAR', 24, 'wrap.near'],
  ['near', 'USDC', 6, '17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1'],
  ['near', 'USDT', 6, 'usdt.tether-token.near'],
  ['eth', 'ETH', 18],
  ['eth', 'USDC', 6, '0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48'],
  ['sol', 'SOL', 9],
  ['btc', 'BTC', 8],
  ['zec', 'ZEC', 8],
]

/** The relay of the intents network. It lists what can be traded; quotes are not made here yet. */
export function intents(market: Market): Service {
  return ({ path }) => {
    if (path !== '/v0/tokens') return undefined
    return Response.json(
      TOKENS.map(([blockchain, symbol, decimals, contractAddress]) => ({
        assetId: contractAddress ? `nep141:${contractAddress}` : `nep141:${blockchain}.omft.near`,
        blockchain,
        symbol,
        decimals,
        price: market.usd(symbol) ?? 0,
        priceUpdatedAt: new Date(market.now()).toISOString(),
        ...(contractAddress ? { contractAddress } : {}),
      })),
    )
  }
}
