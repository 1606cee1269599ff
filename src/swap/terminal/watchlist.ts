import { swapKeys } from '#config/storageKeys/swap.ts'
import { attempt } from '#lib/attempt.ts'
import { isRecord } from '#lib/isRecord.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'

import { marketKey } from './core/shownRows.ts'

type Market = Pick<DiscoverRow, 'chainId' | 'poolAddress' | 'tokenAddress' | 'symbol'>

export interface WatchEntry extends Market {
  addedAt: number
}

const MOST_WATCHED = 60

/** The newest first. */
export const loadWatchlist = (): WatchEntry[] => readLocalList(swapKeys.watchlist).filter(isWatchEntry)

/** Gives the list to go on with, also when the browser refuses to store it. */
function saveWatchlist(list: readonly WatchEntry[]): WatchEntry[] {
  const kept = list.slice(0, MOST_WATCHED)
  attempt(() => writeLocalList(swapKeys.watchlist, kept))
  return kept
}

export const isWatched = (list: readonly WatchEntry[], market: Market): boolean =>
  list.some((entry) => marketKey(entry) === marketKey(market))

export function toggleWatch(list: readonly WatchEntry[], market: Market): WatchEntry[] {
  if (isWatched(list, market))
    return saveWatchlist(list.filter((entry) => marketKey(entry) !== marketKey(market)))
  const { chainId, poolAddress, tokenAddress, symbol } = market
  return saveWatchlist([{ chainId, poolAddress, tokenAddress, symbol, addedAt: Date.now() }, ...list])
}

function isWatchEntry(value: unknown): value is WatchEntry {
  return (
    isRecord(value) &&
    ['chainId', 'poolAddress', 'tokenAddress'].every((field) => typeof value[field] === 'string')
  )
}
