import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { getMajorTokenData, type MajorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices, type QuoteSource } from '#portfolio/market/prices.ts'

import { etherscanInTurn } from './etherscanInTurn.ts'

/** Whom a load asks. */
export interface Sources {
  node: Fetch
  market: Fetch
  explorer: Fetch
  prices: QuoteSource
  majors: MajorTokenFeed
}

/** The page's own: loads share what they remember of prices. */
export const PAGE_SOURCES: Sources = {
  ...serviceFetch,
  explorer: etherscanInTurn(serviceFetch.explorer),
  prices: defaultPrices(),
  majors: getMajorTokenData,
}
