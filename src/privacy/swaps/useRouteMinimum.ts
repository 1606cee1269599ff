/*
 * Asks the exchange for a quote on a held coin and reads the least amount from it, kept fresh for
 * a minute for each pair.
 */
import { skipToken, useQuery } from '@tanstack/react-query'

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { EXOLIX_NETWORK, type PrivacyOutput } from './core/privacyOutputs.ts'
import { swapRails } from './swapRails.ts'

const LEAST_ASKED = 0.0001

/** The least that the exchange takes for this pair; nothing while it isn't known. */
export function useRouteMinimum(row: PortfolioRow | undefined, output: PrivacyOutput): number | undefined {
  const networkFrom = EXOLIX_NETWORK.get(row?.chainId ?? '')
  const { code: coinTo, network: networkTo } = output
  const pair = row && networkFrom && { coinFrom: row.token.symbol, networkFrom, coinTo, networkTo }
  const { data, isError } = useQuery({
    queryKey: ['private-swap-minimum', pair],
    queryFn: pair
      ? async () => {
          // A balance of 0 still gets a quote, asked as "0.00010000". The amount isn't part of the
          // key.
          const amount = Math.max(row.ui, LEAST_ASKED).toFixed(8)
          return (await swapRails.exolix.quote({ ...pair, amount }))?.minAmount ?? 0
        }
      : skipToken,
    staleTime: 60_000,
  })
  // An error counts as a minimum of 0, like a quote that names none.
  return isError ? 0 : data
}
