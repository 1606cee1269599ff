import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { MIN_QUERY_LENGTH, type SearchHolding, type TokenSearchResult } from './core/tokenSearchResult.ts'

const DEBOUNCE_MS = 300

/** `results` is absent while they are on their way. */
export interface RunningSearch {
  results: readonly TokenSearchResult[] | undefined
}

/** Nothing while the text is too short. Results are only ever those of the present text. */
export function useTokenSearch(
  text: string,
  accountId: string,
  rows: readonly PortfolioRow[],
  preferChain?: string,
): RunningSearch | undefined {
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  const query = text.trim()
  const [settled, setSettled] = useState('')
  useEffect(() => {
    const timer = setTimeout(() => setSettled(query), DEBOUNCE_MS)
    return () => clearTimeout(timer)
  }, [query])
  const isLongEnough = query.length >= MIN_QUERY_LENGTH
  const { data, isError } = useQuery({
    queryKey: ['token-search', query, accountId, privacyMode, preferChain],
    queryFn: async ({ signal }) => {
      const { searchAllTokens } = await import('./searchAllTokens.ts')
      return searchAllTokens(query, { holdings: rows.map(holdingOf), preferChain, signal })
    },
    enabled: isLongEnough && settled === query,
    // An empty answer may have been an outage.
    staleTime: ({ state }) => (state.data?.length ? 30_000 : 0),
    networkMode: 'always',
    retry: false,
  })
  return isLongEnough ? { results: isError ? [] : data } : undefined
}

function holdingOf({ token: { chainId, address, symbol, decimals }, ui, usd }: PortfolioRow): SearchHolding {
  return { chainId, address, symbol, decimals, balanceUi: ui, ...(usd !== null && { balanceUsd: usd }) }
}
