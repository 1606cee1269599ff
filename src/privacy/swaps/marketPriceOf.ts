import { getMajorCoinQuotes, MAJOR_COIN_IDS } from '#portfolio/market/majorCoins.ts'
import { getMajorTokenPrices } from '#portfolio/market/majorTokens.ts'

/** Dollars for one of the coins that a private transfer delivers, by its ticker. Null when no market tells. */
export async function marketPriceOf(code: string): Promise<number | null> {
  if (code === 'USDC') return 1
  const prices = code in MAJOR_COIN_IDS ? (await getMajorCoinQuotes()).prices : await getMajorTokenPrices()
  return prices.get(code) ?? null
}
