import { useQuery } from '@tanstack/react-query'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { HARD_PEGGED } from '#portfolio/core/stablecoins.ts'
import { getMajorCoinPrices } from '#portfolio/market/majorCoins.ts'
import { valueGap } from '#swap/core/reviewQuote.ts'
import { newerPrice } from '#swap/review/reviewTrade.ts'

import type { PaidCoin } from './homeHoldings.ts'
import { useHomePrices } from './useHomePrices.ts'

const NOW_MS = 30_000

export interface TradeSide extends PaidCoin {
  /** In whole units. */
  readonly amount: number
  /** It came with the app, so a dollar's name is a dollar. */
  readonly isBuiltIn?: boolean
  /** In dollars: home knows no price of a coin that isn't held. */
  readonly price?: number | null | undefined
}

/**
 * What a trade beyond the EVM networks and Solana would keep of the value: there one router alone says what its quote is
 * worth.
 */
export function useValueGap(account: WalletAccount) {
  const { priceOf, coinPriceOf } = useHomePrices(account)
  // Home hears of these coins every three minutes: by that, a good trade would look bad in a market that moves.
  const { data: coinsNow } = useQuery({
    queryKey: ['coins-now'],
    queryFn: () => getMajorCoinPrices(),
    staleTime: NOW_MS,
    refetchInterval: NOW_MS,
  })
  return (network: string, pay: TradeSide, out: TradeSide) => {
    const usdOf = (side: TradeSide) => {
      const coin = side.isBuiltIn ? side.symbol.toUpperCase() : ''
      const known = HARD_PEGGED.has(coin) ? 1 : coin === 'ETH' ? coinPriceOf('ethereum') : null
      // A market that knows no price may say 0.
      const price = known ?? (newerPrice(coinsNow?.get(coin), priceOf(network, side)) || side.price)
      return price ? price * side.amount : null
    }
    const [payUsd, outUsd] = [usdOf(pay), usdOf(out)]
    return { payUsd, outUsd, ...valueGap(payUsd, outUsd) }
  }
}
