import { HARD_PEGGED } from '#portfolio/core/stablecoins.ts'

import { getMajorCoinQuotes, MAJOR_COIN_IDS } from './majorCoins.ts'
import { getMajorTokenPrices } from './majorTokens.ts'

/** Dollars for one of the large coins, on whatever network, by its ticker. Null when no market tells. */
export async function marketPriceOf(code: string): Promise<number | null> {
  if (HARD_PEGGED.has(code)) return 1
  const prices = code in MAJOR_COIN_IDS ? (await getMajorCoinQuotes()).prices : await getMajorTokenPrices()
  return prices.get(code) ?? null
}
