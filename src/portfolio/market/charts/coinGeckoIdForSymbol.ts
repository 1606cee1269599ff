import { MAJOR_COIN_IDS } from '#portfolio/market/majorCoins.ts'

export function coinGeckoIdForSymbol(symbol: string): string | undefined {
  const coin = symbol.toUpperCase()
  return Object.hasOwn(MAJOR_COIN_IDS, coin) ? MAJOR_COIN_IDS[coin] : undefined
}
