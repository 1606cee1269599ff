/*
 * Builds the react-query options through which Starknet balances, deployment state, prices and
 * token scans are fetched and cached. Queries about an account carry the owner right after the
 * family name in their key, and refreshStarknet relies on that position to invalidate them by
 * prefix. Price and scan keys name only the token, so a payment or trade leaves them cached.
 */
import { type QueryClient, queryOptions } from '@tanstack/react-query'

import { getStarknetPrices } from '#chains/starknet/getStarknetPrices.ts'
import { scanStarknetToken } from '#chains/starknet/scanStarknetToken.ts'
import {
  getStarknetBalances,
  getStarknetTokenBalance,
  isStarknetDeployed,
} from '#chains/starknet/starknetReads.ts'
import type { StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { withTimeout } from '#lib/withTimeout.ts'

const PRICES_MS = 5000

export const holdingsQuery = (owner: string, tokens: readonly StarknetToken[]) =>
  queryOptions({
    queryKey: ['starknet-holdings', owner, tokens.map(({ address }) => address)],
    queryFn: async () => {
      // The catch is attached at once, so a failed price lookup becomes undefined and the balances
      // still come back, with price undefined. A failed balance read, by contrast, fails the whole
      // query.
      const prices = getStarknetPrices(tokens.map(({ address }) => address)).catch(() => undefined)
      const [balances, known] = await Promise.all([
        getStarknetBalances(owner, tokens),
        withTimeout(prices, PRICES_MS),
      ])
      return balances.map((balance) => ({ ...balance, price: known?.get(balance.token.address) }))
    },
    refetchInterval: 30_000,
  })

export const balanceQuery = (owner: string, { address }: StarknetToken) =>
  queryOptions({
    queryKey: ['starknet-bal', owner, address],
    queryFn: () => getStarknetTokenBalance(address, owner),
    staleTime: 15_000,
  })

export const deployedQuery = (owner: string) =>
  queryOptions({
    queryKey: ['starknet-deployed', owner],
    queryFn: () => isStarknetDeployed(owner),
    staleTime: 60_000,
  })

export const priceQuery = ({ address }: StarknetToken) =>
  queryOptions({
    queryKey: ['starknet-price', address],
    // An unpriced token gives null because react-query doesn't accept undefined as a query's data.
    queryFn: async () => (await getStarknetPrices([address])).get(address) ?? null,
    staleTime: 30_000,
  })

export const scanQuery = (token: StarknetToken) =>
  queryOptions({
    queryKey: ['starknet-scan', token.address],
    queryFn: () => scanStarknetToken(token),
    staleTime: 300_000,
  })

/** After a payment or a trade, either of which may have deployed the account. */
export function refreshStarknet(queries: QueryClient, owner: string): void {
  // A two-part key matches as a prefix, so one pass reaches each token list and token address
  // cached for this owner.
  for (const family of ['starknet-holdings', 'starknet-bal', 'starknet-deployed'])
    void queries.invalidateQueries({ queryKey: [family, owner] })
}
