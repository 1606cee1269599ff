import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import type { PriceSource } from '#portfolio/market/prices.ts'

import { nadFunPrice } from './core/nadFunToken.ts'
import { pumpFunPrice } from './core/pumpFunCoin.ts'
import { fetchNadFunToken } from './fetchNadFunToken.ts'
import { fetchPumpFunCoin } from './fetchPumpFunCoin.ts'

/** Where new tokens trade before any market lists them. */
export interface Launchpad {
  chainId: string
  /** How many tokens it is asked about in one load. */
  mostTokens: number
  /** Null for a token that didn't begin here. */
  find: (address: string, fetch: Fetch) => Promise<LaunchedToken | null>
}

export interface LaunchedToken {
  symbol: string
  /** In dollars. */
  price: number | null
}

export const LAUNCHPAD_PRICES: readonly Launchpad[] = [
  {
    chainId: 'monad',
    mostTokens: 6,
    find: async (address, fetch) => {
      const token = await fetchNadFunToken(address, fetch)
      return token && { symbol: token.symbol, price: nadFunPrice(token) }
    },
  },
  {
    chainId: 'solana',
    mostTokens: 12,
    find: async (address, fetch) => {
      const coin = await fetchPumpFunCoin(address, fetch)
      return coin && { symbol: coin.symbol, price: pumpFunPrice(coin) }
    },
  },
]

/** Asks about each token by itself, so it is for the few that no market lists. */
export const launchpadPrices: PriceSource = {
  getPrices: async (chainId, addresses) => {
    // Answers are cached by fetch function: a new one makes sure that these are fresh.
    const fetch: Fetch = (...request) => serviceFetch.market(...request)
    const prices = new Map<string, number>()
    const ask = async ({ find }: Launchpad, address: string) => {
      const price = (await find(address, fetch))?.price
      if (price && price > 0) prices.set(address.toLowerCase(), price)
    }
    const there = LAUNCHPAD_PRICES.filter((launchpad) => launchpad.chainId === chainId)
    await Promise.allSettled(
      there.flatMap((launchpad) => addresses.map((address) => ask(launchpad, address))),
    )
    return prices
  },
}
