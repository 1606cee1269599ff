/*
 * Holds the terminal's state and gives the screen its rows and actions. A change to the request
 * loads markets anew, while a change to the filter or the watchlist only reworks the rows already
 * loaded.
 */
import { useMemo, useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { DISCOVER_NETWORKS } from '#portfolio/pools/poolFeeds.ts'

import { type RowChoice, shownRows } from './core/shownRows.ts'
import { VIEW_IDS, type ViewId } from './core/terminalViews.ts'
import { loadMarkets, type MarketRequest } from './loadMarkets.ts'
import { useLoaded } from './useLoaded.ts'
import { isWatched, loadWatchlist, toggleWatch } from './watchlist.ts'

const FULL_PAGE = 20
const LAST_PAGE = 10

export type Terminal = ReturnType<typeof useTerminal>

export function useTerminal(initialView: string | undefined) {
  const home = useSettingsStore((settings) => settings.settlementChain)
  // An unknown view falls back to trending, and a home chain outside the discover networks to
  // monad.
  const [request, setRequest] = useState<MarketRequest>({
    view: VIEW_IDS.find((id) => id === initialView) ?? 'trending',
    chainId: home in DISCOVER_NETWORKS ? home : 'monad',
    page: 1,
    dex: '',
    topSort: 'h24_volume_usd_desc',
  })
  const [filter, setFilter] = useState<Omit<RowChoice, 'view'>>({
    search: '',
    noRedFlags: false,
    sort: undefined,
  })
  const [watchlist, setWatchlist] = useState(loadWatchlist)
  const { view, chainId, page } = request

  // The key leaves out the watchlist, so starring loads nothing; the filter below drops an
  // unstarred row from the watch view at once.
  const loaded = useLoaded(['markets', request], () => loadMarkets(request, watchlist))
  const rows = useMemo(() => {
    const all = (loaded ?? []).filter((row) => view !== 'watch' || isWatched(watchlist, row))
    return shownRows(all, { ...filter, view })
  }, [loaded, filter, view, watchlist])

  const ask = (change: Partial<MarketRequest>) => {
    // A dex chosen on one chain is cleared on another. The change is spread last, so a page or dex
    // it names wins over these resets.
    const isOtherChain = (change.chainId ?? chainId) !== chainId
    setRequest({ ...request, page: 1, ...(isOtherChain && { dex: '' }), ...change })
  }
  return {
    request,
    filter,
    watchlist,
    rows,
    loading: loaded === undefined,
    live: loaded?.length !== 0 || (view === 'watch' && watchlist.length === 0),
    hasNextPage: page < LAST_PAGE && (loaded?.length ?? 0) >= FULL_PAGE,
    ask,
    narrow: (change: Partial<typeof filter>) => setFilter({ ...filter, ...change }),
    // A column's sort would hide the new view's own order, so it is dropped; search and flag
    // filter stay.
    openView: (id: ViewId) => {
      setFilter({ ...filter, sort: undefined })
      ask({ view: id, ...(id === 'nadfun' && { chainId: 'monad' }) })
    },
    // A new column starts descending, and asking for the same one again flips it.
    sortBy: (by: string) =>
      setFilter({ ...filter, sort: { by, descending: filter.sort?.by !== by || !filter.sort.descending } }),
    star: useLatestCallback((row: DiscoverRow) => setWatchlist(toggleWatch(watchlist, row))),
  }
}
