/*
 * Shows markets as rows of buttons: the ticker takes the biggest moves, the heat map takes each
 * row it is given. Both work on rows that the parent already holds and pass the pressed row back
 * through onOpen.
 */
import { type CSSProperties, useRef } from 'react'

import { ALONG, useArrowRows } from '#app/ui/useArrowRows.ts'
import { toneOfSign } from '#lib/format/signedText.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'

import { signedPct } from './core/figureTexts.ts'
import { biggestMoves, heatOf, marketKey } from './core/shownRows.ts'
import { MarketMark, RowChange } from './marketCells.tsx'
import { rowPriceText } from './rowPriceText.ts'
import { useDiscoverT } from './texts.ts'

interface StripProps {
  rows: readonly DiscoverRow[]
  onOpen: (row: DiscoverRow) => void
}

/** It keeps its height while empty, so that the tabs under it stay where they were pressed. */
export function Ticker({ rows, onOpen }: StripProps) {
  const t = useDiscoverT()
  const strip = useRef<HTMLDivElement>(null)
  useArrowRows(strip, 'button', ALONG)
  // biggestMoves picks from the rows of the current view, so the ticker changes with the view.
  return (
    <div
      ref={strip}
      className="terminal-ticker z-chips z-chips--scroll"
      role="group"
      aria-label={t('discover.ticker')}
    >
      {biggestMoves(rows).map((row) => (
        <button key={marketKey(row)} type="button" onClick={() => onOpen(row)}>
          <MarketMark row={row} size={13} />
          <b>{row.symbol}</b> {rowPriceText(row)} <RowChange row={row} over="24h" />
        </button>
      ))}
    </div>
  )
}

export function HeatMap({ rows, onOpen }: StripProps) {
  const t = useDiscoverT()
  const map = useRef<HTMLDivElement>(null)
  useArrowRows(map, 'button', ALONG)
  // The tone is read from the same signed text that the button shows, so colour and figure can't
  // disagree. The strength goes to the stylesheet as a percentage: a heat of 0.5 becomes 50%. Only
  // a fall gets a level of its own.
  return (
    <div ref={map} className="terminal-heat" role="group" aria-label={t('discover.filter.heat')}>
      {rows.map((row) => (
        <button
          key={marketKey(row)}
          type="button"
          data-level={toneOfSign(signedPct(row.change24h)) === 'bad' ? 'bad' : 'none'}
          style={{ '--heat': `${heatOf(row.change24h) * 100}%` } as CSSProperties}
          onClick={() => onOpen(row)}
        >
          <b>{row.symbol}</b> {signedPct(row.change24h)}%
        </button>
      ))}
    </div>
  )
}
