import { MAJOR_COIN_IDS } from '#portfolio/market/majorCoins.ts'

/** What a `PriceChart` of a coin outside the EVM networks and Solana asks for. */
export function coinGeckoIdForSymbol(symbol: string): string | undefined {
  const coin = symbol.toUpperCase()
  return Object.hasOwn(MAJOR_COIN_IDS, coin) ? MAJOR_COIN_IDS[coin] : undefined
}
