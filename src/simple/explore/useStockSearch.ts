import { useEffect, useState } from 'react'

import { assetKey } from '#core/chains/nativeToken.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { searchStocks } from '#portfolio/stocks/core/stockCatalogue.ts'
import type { StockToken } from '#portfolio/stocks/core/stockTokens.ts'
import { loadAllStockTokens } from '#portfolio/stocks/loadAllStockTokens.ts'
import { stocksDiscoverRows } from '#portfolio/stocks/stocksDiscoverRows.ts'

import { MAX_ROWS } from './marketRules.ts'

const DEBOUNCE_MS = 300

export interface StockHit {
  token: StockToken
  row?: DiscoverRow | undefined
}

interface Search {
  /** The text whose search has ended, with prices or without. */
  endedFor?: string
  hits?: readonly StockHit[]
  failed?: boolean
}

/** Searches the whole stock list: names at once, prices after. Earlier hits stay until newer ones replace them. */
export function useStockSearch(typed: string): Omit<Search, 'endedFor'> & { searching: boolean } {
  const text = typed.trim()
  const [search, setSearch] = useState<Search>()
  if (text === '' && search) setSearch(undefined)

  useEffect(() => {
    if (text === '') return
    let isCurrent = true
    const show = (next: Search) => {
      if (isCurrent) setSearch(next)
    }
    const run = async () => {
      const tokens = searchStocks(await loadAllStockTokens(), text).slice(0, MAX_ROWS)
      show({ hits: tokens.map((token) => ({ token })) })
      show({ hits: await priced(tokens), endedFor: text })
    }
    const timer = setTimeout(
      () => void run().catch(() => show({ failed: true, endedFor: text })),
      DEBOUNCE_MS,
    )
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [text])

  return { ...search, searching: text !== '' && search?.endedFor !== text }
}

async function priced(tokens: readonly StockToken[]): Promise<StockHit[]> {
  const rows = await stocksDiscoverRows(undefined, tokens)
  const byToken = new Map(rows.map((row) => [assetKey(row.chainId, row.tokenAddress), row]))
  return tokens.map((token) => ({ token, row: byToken.get(assetKey(token.chainId, token.address)) }))
}
