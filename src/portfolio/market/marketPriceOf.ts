import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { intentsListFetch } from '#intents/intentsListFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { HARD_PEGGED } from '#portfolio/core/stablecoins.ts'

import { getMajorCoinPrices, MAJOR_COIN_IDS, recentCoinPrices } from './majorCoins.ts'
import { getMajorTokenPrices } from './majorTokens.ts'

/** A review waits for it, of each that is asked. */
const PRICE_MS = 3500

/** Dollars for one of the large coins, on whatever network, by its ticker. Null when nobody tells in time. */
export async function marketPriceOf(code: string): Promise<number | null> {
  if (HARD_PEGGED.has(code)) return 1
  const isCoin = code in MAJOR_COIN_IDS
  const asked = isCoin ? getMajorCoinPrices() : getMajorTokenPrices()
  const price = (await withTimeout(asked, PRICE_MS))?.get(code)
  return price ?? (isCoin ? recentCoinPrices()?.get(code) : undefined) ?? listedPriceOf(code)
}

/** CoinGecko refuses whoever asks often. The catalogue of NEAR Intents names prices, too. */
async function listedPriceOf(code: string): Promise<number | null> {
  const listed = await withTimeout(fetchIntentTokens(intentsListFetch), PRICE_MS)
  return listed?.find(({ symbol, contract }) => contract === null && symbol === code)?.priceUsd ?? null
}
