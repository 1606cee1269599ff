import { useQueryClient } from '@tanstack/react-query'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { chainById } from '#core/chains/chains.ts'

import { homeHoldings, type PaidCoin, usdPriceIn } from './homeHoldings.ts'

/** What a coin is worth as far as home knows. Null is unknown. */
export function useHomePrices(account: WalletAccount) {
  const queries = useQueryClient()
  const priceOf = (network: string, coin: PaidCoin) =>
    usdPriceIn(homeHoldings(queries, account), network, coin)
  return {
    priceOf,
    coinPriceOf: (network: string) => {
      const coin = chainById(network)?.gasToken
      return coin ? priceOf(network, { symbol: coin.symbol }) : null
    },
  }
}
