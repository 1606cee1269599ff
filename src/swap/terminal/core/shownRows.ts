/*
 * Turns loaded market rows into the list on show and derives figures from rows. A row must first
 * match the search and, where asked, carry no bad flag. A column's order then goes before the
 * view's rank, and with neither the rows stay in the order they came in. Filtering and toSorted
 * make new arrays, so the caller's rows are left as they were.
 */
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { riskFlags } from '#portfolio/pools/core/riskFlags.ts'

import { TERMINAL_VIEWS, type ViewId } from './terminalViews.ts'

export interface RowChoice {
  view: ViewId
  search: string
  noRedFlags: boolean
  /** A column's id; it goes before the view's own order. */
  sort: { by: string; descending: boolean } | undefined
}

type Order = (one: DiscoverRow, other: DiscoverRow) => number

const TICKER_LENGTH = 14

// Two unknown ages are both infinite, and their difference is NaN.
const rising =
  (valueOf: (row: DiscoverRow) => number): Order =>
  (one, other) =>
    valueOf(one) - valueOf(other) || 0

/**
 * Each order here is ascending; shownRows turns it round.
 */
const COLUMN_SORT_KEYS: Readonly<Record<string, Order>> = {
  sym: (one, other) => one.symbol.localeCompare(other.symbol),
  price: rising((row) => row.priceUsd),
  h1: rising((row) => row.change1h),
  h24: rising((row) => row.change24h),
  vol: rising((row) => row.volume24h),
  liq: rising((row) => row.liquidityUsd),
  age: rising((row) => row.ageHours),
  risk: rising((row) => riskFlags(row).reduce((weight, { level }) => weight + (level === 'bad' ? 2 : 1), 0)),
}

export const marketKey = ({ chainId, poolAddress }: Pick<DiscoverRow, 'chainId' | 'poolAddress'>): string =>
  `${chainId}:${poolAddress.toLowerCase()}`

/** The level of a market's worst flag. */
export function riskOf(row: DiscoverRow): 'bad' | 'warn' | 'none' {
  const flags = riskFlags(row)
  return flags.some(({ level }) => level === 'bad') ? 'bad' : flags.length > 0 ? 'warn' : 'none'
}

export function shownRows(
  rows: readonly DiscoverRow[],
  { view, search, noRedFlags, sort }: RowChoice,
): DiscoverRow[] {
  // A blank search becomes '', which is part of any text, so it drops no row.
  const wanted = search.trim().toLowerCase()
  const kept = rows.filter(
    (row) =>
      [row.symbol, row.pair, row.tokenAddress].some((text) => text.toLowerCase().includes(wanted)) &&
      !(noRedFlags && riskOf(row) === 'bad'),
  )
  const { rank } = TERMINAL_VIEWS[view]
  const order = sort ? COLUMN_SORT_KEYS[sort.by] : rank && rising(rank)
  // A sort id that has no entry above also ends here, unsorted, even where the view has a rank.
  if (!order) return kept
  // Only an explicit false keeps the ascending order, so a view's rank, which comes without a
  // sort, starts at the highest. Swapping the arguments leaves equal rows in their incoming order.
  return kept.toSorted(sort?.descending === false ? order : (one, other) => order(other, one))
}

/**
 * The average is a plain mean, not weighted by volume.
 */
export function metricsOf(rows: readonly DiscoverRow[]) {
  const sum = (field: 'volume24h' | 'change24h') => rows.reduce((total, row) => total + row[field], 0)
  return {
    volume: sum('volume24h'),
    averageChange: rows.length > 0 ? sum('change24h') / rows.length : undefined,
    flagged: rows.filter((row) => riskOf(row) === 'bad').length,
  }
}

export const biggestMoves = (rows: readonly DiscoverRow[]): DiscoverRow[] =>
  rows.toSorted(rising((row) => -Math.abs(row.change24h))).slice(0, TICKER_LENGTH)

/** The opacity of a heat map's cell. */
export const heatOf = (change: number): number => Math.min(0.55, 0.08 + Math.abs(change) / 60)
