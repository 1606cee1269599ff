import { isTrustedRow } from '#portfolio/core/tokenTrust.ts'
import { chainById } from '#core/chains/chains.ts'
import type { HubSort } from '#app/settings/core/hubSort.ts'
import { groupBy } from '#lib/groupBy.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { isAddedRow } from '#portfolio/core/groupPortfolio.ts'
import { holdingKey, isNativeCoin } from '#portfolio/core/holdingKey.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { isHomeNativeRow } from '#portfolio/settlementRows.ts'

import type { AcquiredAt } from './useAcquiredTimes.ts'

/** One entry of the holdings. */
export type PortfolioListItem = PortfolioItem | ExternalItem

export interface PortfolioItem extends Item {
  rows: readonly [PortfolioRow, ...PortfolioRow[]]
  holding?: undefined
}

interface ExternalItem extends Item {
  rows: readonly []
  holding: ExternalHolding
}

interface Item {
  key: string
  symbol: string
  /** What has no price counts as nothing. */
  usdVal: number
  uiVal: number
  /** A token that came by itself and that nobody prices. */
  spam: boolean
  home: boolean
  chosen: boolean
  /** Over 24 hours, of its most valuable row. */
  change: number | null
  /** When it came through the wallet's own screens; in milliseconds. */
  acquiredAt: number | undefined
}

export interface ItemFacts {
  /** The network that is the wallet's home. */
  homeChainId: string
  acquiredAt: AcquiredAt
}

export const isTestnetRow = ({ chainId }: PortfolioRow): boolean => chainById(chainId)?.testnet === true

/** The most valuable first. Test money, and whatever only calls itself so, stays alone. */
export function tokenItems(rows: readonly PortfolioRow[], facts: ItemFacts): PortfolioListItem[] {
  const groups = groupBy(rows, (row) => {
    const { address, symbol } = row.token
    const alone = isTestnetRow(row) || isAddedRow(row) || !isTrustedRow(row)
    return alone ? `${row.chainId}:${address}` : symbol.toUpperCase()
  })
  return [...groups].map(([key, group]) => itemOf(key, group, facts)).toSorted(byUsd)
}

function itemOf(
  key: string,
  rows: PortfolioItem['rows'],
  { homeChainId, acquiredAt }: ItemFacts,
): PortfolioListItem {
  const [first, ...others] = rows
  const { token } = first
  const best = rows.reduce((most, row) => ((row.usd ?? 0) > (most.usd ?? 0) ? row : most))
  const times = rows.flatMap((row) => acquiredAt(row.token) ?? [])
  return {
    key: `pf:${key}`,
    symbol: token.symbol,
    usdVal: rows.reduce((sum, { usd }) => sum + (usd ?? 0), 0),
    uiVal: rows.reduce((sum, { ui }) => sum + ui, 0),
    spam:
      others.length === 0 &&
      !isTrustedRow(first) &&
      !first.acquired &&
      (first.usd ?? first.fakeUsd ?? null) === null &&
      first.ui > 0,
    home: rows.some(isHomeNativeRow),
    chosen: rows.some((row) => isHomeNativeRow(row) && row.chainId === homeChainId),
    change: best.change24h,
    acquiredAt: times.length > 0 ? Math.max(...times) : undefined,
    rows,
  }
}

/** Holdings of the other chains never group. */
export function externalItem(holding: ExternalHolding, acquiredAt: AcquiredAt): PortfolioListItem {
  const { symbol, src, cosmosChainId, tronToken, nearToken, swapToken } = holding
  const address = tronToken?.contract ?? nearToken?.contractId ?? swapToken?.identifier ?? 'native'
  const isFound = src === 'near-extra'
  return {
    key: `ext:${holdingKey(holding)}`,
    symbol: isFound ? `${symbol}·${address}` : symbol,
    usdVal: holding.usd ?? 0,
    uiVal: holding.amount ?? 0,
    spam: holding.nearUnverified === true,
    home: false,
    chosen: false,
    change: holding.change24h,
    acquiredAt: acquiredAt({ chainId: cosmosChainId ?? 'ext', address, symbol: isFound ? '' : symbol }),
    rows: [],
    holding,
  }
}

export interface ListChoices {
  hideZeroBalances: boolean
  hideSpam: boolean
  hubSort: HubSort
  /** Upper-case symbols. */
  pinnedTokens: readonly string[]
}

export interface TokenLists {
  main: readonly PortfolioListItem[]
  spam: readonly PortfolioListItem[]
  /** Some are not shown because there is nothing of them. */
  someHidden: boolean
}

export function tokenLists(items: readonly PortfolioListItem[], choices: ListChoices): TokenLists {
  const kept = choices.hideZeroBalances ? items.flatMap(withoutEmptyRows) : items
  const isApart = ({ spam }: PortfolioListItem) => spam && choices.hideSpam
  const main = kept.filter((item) => !isApart(item))
  const weight = new Map(main.map((item) => [item, pinWeight(item, choices)]))
  const order = ORDERS[choices.hubSort] ?? byUsd
  return {
    main: main.toSorted(
      (one, other) =>
        (weight.get(other) ?? 0) - (weight.get(one) ?? 0) || order(one, other) || byUsd(one, other),
    ),
    spam: kept.filter(isApart),
    someHidden: rowCount(kept) < rowCount(items),
  }
}

const rowCount = (items: readonly PortfolioListItem[]) =>
  items.reduce((sum, { rows }) => sum + (rows.length || 1), 0)

/** A coin that may be the wallet's home keeps its place with nothing in it, on one network. */
function withoutEmptyRows(item: PortfolioListItem): PortfolioListItem | [] {
  if (item.holding) return item.uiVal > 0 || isKeptAtZero(item.holding) ? item : []
  const held = item.rows.filter(({ ui }) => ui > 0)
  const [first, ...others] = held.length > 0 ? held : item.rows.filter(isHomeNativeRow).slice(0, 1)
  return first ? { ...item, rows: [first, ...others] } : []
}

const isKeptAtZero = (holding: ExternalHolding) =>
  isNativeCoin(holding, 'QTC') || isNativeCoin(holding, 'ALGO') || holding.name === 'Starknet'

export const isPinned = ({ symbol }: PortfolioListItem, pinnedTokens: readonly string[]): boolean =>
  pinnedTokens.some((pinned) => pinned.toUpperCase() === symbol.toUpperCase())

/** Sorted right after the pinned coins. */
const ALWAYS_NEAR: ReadonlySet<string> = new Set(['USDC', 'ZEC'])

function pinWeight(item: PortfolioListItem, { hubSort, pinnedTokens }: ListChoices): number {
  // Whoever asks for the most valuable first doesn't mean an empty coin: these keep their order behind all others.
  const isLast = hubSort === 'value' && item.uiVal === 0 && !isPinned(item, pinnedTokens)
  return placeOf(item, pinnedTokens) - (isLast ? 4 : 0)
}

function placeOf(item: PortfolioListItem, pinnedTokens: readonly string[]): number {
  if (item.chosen) return 3
  // Places are given by symbol, which anybody can take.
  if (item.spam) return 0
  if (isPinned(item, pinnedTokens)) return 2
  return item.home || ALWAYS_NEAR.has(item.symbol.toUpperCase()) ? 1 : 0
}

type Order = (one: PortfolioListItem, other: PortfolioListItem) => number

/** Where two are worth the same, more of it comes first. */
const byUsd: Order = (one, other) => other.usdVal - one.usdVal || other.uiVal - one.uiVal
const names = new Intl.Collator('en', { sensitivity: 'base' })

const ORDERS: Readonly<Record<HubSort, Order>> = {
  value: byUsd,
  recent: (one, other) => (other.acquiredAt ?? 0) - (one.acquiredAt ?? 0),
  change: (one, other) => knownFirst(other.change) - knownFirst(one.change),
  name: (one, other) => names.compare(one.symbol, other.symbol),
  balance: (one, other) => other.uiVal - one.uiVal,
}

/** Below every change that a price can make. */
const knownFirst = (change: number | null): number => change ?? -1000

/** A share in percent: 4.3%, 43%; nothing when it is too small to matter. */
export function allocationText(usd: number | null, total: number): string {
  if (!usd || usd < 0 || total <= 0) return ''
  const share = (usd / total) * 100
  if (share < 0.5) return ''
  return `${share.toFixed(share < 10 ? 1 : 0)}%`
}
