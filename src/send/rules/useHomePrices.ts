import { useQueryClient } from '@tanstack/react-query'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'

import { homeHoldings, type PaidCoin, usdPriceIn } from './homeHoldings.ts'

/** What a coin is worth as far as home knows. Null is unknown. */
export function useHomePrices(account: WalletAccount) {
  const queries = useQueryClient()
  const priceOf = (network: string, coin: PaidCoin) =>
    usdPriceIn(homeHoldings(queries, account), network, coin)
  return {
    priceOf,
    coinPriceOf: (network: string) => priceOf(network, { symbol: feeCoinOf(network).symbol }),
  }
}
