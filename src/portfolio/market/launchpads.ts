import type { Fetch } from '#lib/http/serviceFetch.ts'

import { fetchNadFunToken, nadFunPrice } from './nadFun.ts'
import { fetchPumpFunCoin, pumpFunPrice } from './pumpFun.ts'

/** Where new tokens trade before any market lists them. */
export interface Launchpad {
  chainId: string
  /** How many tokens it is asked about in one load. */
  mostTokens: number
  /** Nothing for a token that didn't begin here. */
  find: (address: string, fetch: Fetch) => Promise<LaunchedToken | undefined>
}

export interface LaunchedToken {
  symbol: string
  /** In dollars. */
  price: number | null
}

export const LAUNCHPADS: readonly Launchpad[] = [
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
      return coin ? { symbol: coin.symbol, price: pumpFunPrice(coin) } : undefined
    },
  },
]
