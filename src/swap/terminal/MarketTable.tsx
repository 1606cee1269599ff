/*
 * Lists the terminal's rows as a table with sortable columns. The columns are built here, while
 * the sort order lives in the terminal's filter and is changed through terminal.sortBy. Pressing a
 * row or its name hands the row to onOpen, and the star goes to terminal.star.
 */
import { useMemo } from 'react'

import { type Column, DataTable } from '#app/ui/DataTable.tsx'
import { TableName } from '#app/ui/TableName.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { launchpadFor } from '#portfolio/launchpads/core/launchpadFor.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { stockMeta } from '#portfolio/stocks/core/stockTokens.ts'

import { compactNumber, poolAgeText } from './core/figureTexts.ts'
import { marketKey, riskOf } from './core/shownRows.ts'
import { chainLabel, type ViewId } from './core/terminalViews.ts'
import { MarketMark, RowChange, Star } from './marketCells.tsx'
import { rowPriceText } from './rowPriceText.ts'
import { useDiscoverT } from './texts.ts'
import type { Terminal } from './useTerminal.ts'
import { isWatched } from './watchlist.ts'

export function MarketTable({
  terminal,
  onOpen,
}: {
  terminal: Terminal
  onOpen: (row: DiscoverRow) => void
}) {
  const t = useDiscoverT()
  const { rows, request, filter, watchlist, star } = terminal
  const { view } = request
  // The cells close over the watchlist and the view, so both must stay among the dependencies, or
  // stars and second lines would show an old state.
  const columns = useMemo(() => {
    // The tag marks tokens whose launchpad is of the 'curve' kind; a dex that launchpadFor doesn't
    // know gets none.
    const name = (row: DiscoverRow) => (
      <TableName
        before={<Star symbol={row.symbol} starred={isWatched(watchlist, row)} onToggle={() => star(row)} />}
        mark={<MarketMark row={row} size={18} />}
        name={
          <>
            {row.symbol}
            {launchpadFor(row.dex)?.kind === 'curve' && <Tag>{t('discover.badge.curve')}</Tag>}
          </>
        }
        note={secondLine(row, view)}
        onClick={() => onOpen(row)}
      />
    )
    // The dot's level and its word come from the same riskOf result, so they can't drift apart.
    const risk = (row: DiscoverRow) => (
      <span className="terminal-dot" data-level={riskOf(row)}>
        {t(`discover.risk.${riskOf(row)}`)}
      </span>
    )
    const all: Column<DiscoverRow>[] = [
      { id: 'sym', title: t('discover.col.market'), widthRem: 8.75, cell: name },
      { id: 'price', title: t('discover.col.price'), widthRem: 7, cell: rowPriceText },
      {
        id: 'h1',
        title: '1H',
        widthRem: 3.75,
        cell: (row) => <RowChange row={row} over="1h" unit="" />,
      },
      {
        id: 'h24',
        title: '24H',
        widthRem: 3.75,
        cell: (row) => <RowChange row={row} over="24h" unit="" />,
      },
      {
        id: 'vol',
        title: t('discover.col.vol'),
        widthRem: 4.75,
        cell: (row) => compactNumber(row.volume24h),
      },
      {
        id: 'liq',
        title: t('discover.col.liq'),
        widthRem: 6,
        cell: (row) => compactNumber(row.liquidityUsd),
      },
      { id: 'age', title: t('discover.col.age'), widthRem: 3.75, cell: (row) => poolAgeText(row.ageHours) },
      { id: 'risk', title: t('discover.col.risk'), widthRem: 7.25, words: true, cell: risk },
    ]
    // Changes the column objects in place, which is fine because they were created a moment ago in
    // this same callback.
    return all.map((column) => Object.assign(column, { sortable: true }))
  }, [t, view, watchlist, star, onOpen])
  // The view text changes with the filter and, in the watch view only, with the number of starred
  // markets. Three stars give [filter,3] there and [filter,false] elsewhere, so starring in
  // another view leaves it as it is.
  return (
    <DataTable
      label={t('discover.metric.markets')}
      columns={columns}
      rows={rows}
      keyOf={marketKey}
      view={JSON.stringify([filter, view === 'watch' && watchlist.length])}
      sort={filter.sort}
      onSort={terminal.sortBy}
      onOpen={onOpen}
    />
  )
}

/**
 * The watch view names the network, as its rows can come from several. A stock shows its name and
 * network; one without known details falls back to the dex, like the rows of the other views.
 */
function secondLine({ chainId, tokenAddress, dex }: DiscoverRow, view: ViewId): string {
  if (view === 'watch') return chainLabel(chainId)
  const stock = view === 'stocks' && stockMeta(chainId, tokenAddress)
  return stock ? `${stock.name} · ${chainLabel(chainId)}` : dex
}
