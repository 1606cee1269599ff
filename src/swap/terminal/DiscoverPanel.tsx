/*
 * Draws the market terminal: a ticker, view tabs with their controls, the table or a reason for
 * its absence, and a sheet for the chosen market. useTerminal holds the request, the rows and the
 * watchlist, and the smaller components here receive that whole object and pick what they need.
 * Controls change the request through terminal.ask or terminal.openView, and the rows that result
 * flow back down. The heat map, the open market and the candle range are state of the panel alone.
 */
import './terminal.css'

import { useEffect, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import type { CandleRange, DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'

import { chainLabel, VIEW_IDS } from './core/terminalViews.ts'
import { HeatMap, Ticker } from './MarketStrips.tsx'
import { MarketTable } from './MarketTable.tsx'
import { MarketSheet } from './sheet/MarketSheet.tsx'
import { TerminalControls } from './TerminalControls.tsx'
import { useDiscoverT } from './texts.ts'
import { type Terminal, useTerminal } from './useTerminal.ts'
import { isWatched } from './watchlist.ts'

export function DiscoverPanel({ initialView, onClose }: PanelProps<'discover'>) {
  const t = useDiscoverT()
  const title = usePanelName()('discover')
  const common = useCommonT()
  const { open } = usePanels()
  const terminal = useTerminal(initialView)
  const [heat, setHeat] = useState(false)
  // Holds the row itself, not its key, so the sheet stays open when the rows change or a filter
  // hides that market.
  const [selected, setSelected] = useState<DiscoverRow>()
  // Kept here and not in the sheet, so the chosen range carries over to the next market that is
  // opened.
  const [range, setRange] = useState<CandleRange>('1D')
  const { request, rows, watchlist } = terminal
  // Only the watch tab carries a count, and only when something is starred.
  const tabs = VIEW_IDS.map((id) => ({
    id,
    text:
      t(`discover.view.${id}.label`) + (id === 'watch' && watchlist.length > 0 ? ` ${watchlist.length}` : ''),
  }))
  // The table is keyed by the request, so another view, network or page mounts a new one. The
  // filter isn't part of that key: typing in the search field keeps the same table. The heat map
  // adds to the table and doesn't replace it.
  return (
    <Panel wide className="terminal" label={title} onClose={onClose}>
      <PanelBar title={title} note={<Status live={terminal.live} />}>
        <button className="z-chip" type="button" aria-label={common('act.close')} onClick={onClose}>
          ESC
        </button>
      </PanelBar>
      <Ticker rows={rows} onOpen={setSelected} />
      <Tabs label={t('discover.views')} tabs={tabs} open={request.view} onOpen={terminal.openView}>
        <TerminalControls terminal={terminal} heat={heat} onHeat={setHeat} />
        <SectionLine {...terminal} />
        {heat && rows.length > 0 && <HeatMap rows={rows} onOpen={setSelected} />}
        {rows.length > 0 ? (
          <MarketTable key={JSON.stringify(request)} terminal={terminal} onOpen={setSelected} />
        ) : (
          <NoRows {...terminal} />
        )}
        <Pager {...terminal} />
        <p className="z-note">{renderRichText(t('discover.note'), { b: (words) => <b>{words}</b> })}</p>
      </Tabs>
      {selected && (
        <MarketSheet
          row={selected}
          range={range}
          onRange={setRange}
          starred={isWatched(watchlist, selected)}
          onStar={() => terminal.star(selected)}
          onBuy={() =>
            open('buyca', { initialAddress: selected.tokenAddress, initialChainId: selected.chainId })
          }
          onClose={() => setSelected(undefined)}
        />
      )}
    </Panel>
  )
}

function Status({ live }: { live: boolean }) {
  const t = useDiscoverT()
  const [now, setNow] = useState(() => new Date())
  useEffect(() => {
    // Nothing is redrawn while the page is hidden. Each tick reads the clock anew instead of
    // adding a second, so the time is right again at the first tick after the page returns.
    const timer = setInterval(() => {
      if (!document.hidden) setNow(new Date())
    }, 1000)
    // Without this the timer would go on after the panel closes.
    return () => clearInterval(timer)
  }, [])
  // The dot dims on even seconds while live. Otherwise the value is undefined, which leaves the
  // attribute out, where false would be written as text. Characters 11 to 18 of the ISO text are
  // the time, such as 09:05:30.
  return (
    <span className="terminal-status">
      <span
        className="terminal-dot"
        data-level={live ? 'none' : 'bad'}
        // It blinks with the clock: an animation would draw sixty times as often.
        data-dim={(live && now.getSeconds() % 2 === 0) || undefined}
      >
        {t(live ? 'discover.live' : 'discover.stale')}
      </span>
      <span className="z-money"> · {now.toISOString().slice(11, 19)} UTC</span>
    </span>
  )
}

function SectionLine({ request: { view, chainId }, watchlist }: Terminal) {
  const t = useDiscoverT()
  // The stocks view has no network choice, so it goes by its own name.
  const place = view === 'stocks' ? t('discover.view.stocks.label') : chainLabel(chainId)
  return (
    <p className="z-note">
      {view === 'watch'
        ? t('discover.sec.watch', { n: watchlist.length })
        : `${place} · ${t(`discover.view.${view}.hint`)}`}
    </p>
  )
}

function NoRows({ loading, request, filter, watchlist }: Terminal) {
  const t = useDiscoverT()
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  // The order matters: the first reason that holds is the one told. Privacy mode comes before
  // loading, and an empty watchlist before a search without matches. A search of only spaces
  // counts as none.
  const reason = () => {
    if (privacyMode) return t('discover.empty.private')
    if (loading) return t('discover.loading')
    if (request.view === 'watch' && watchlist.length === 0) return t('discover.empty.noStarred')
    const q = filter.search.trim().toUpperCase()
    return q ? t('discover.empty.noMatch', { q }) : t('discover.empty.none')
  }
  return (
    <Pane>
      <p className="z-text" role="status">
        {reason()}
      </p>
    </Pane>
  )
}

/** It stays on a later page that turned out empty: there has to be a way back. */
function Pager({ request: { view, page }, rows, loading, hasNextPage, ask }: Terminal) {
  const t = useDiscoverT()
  const isPaged = view !== 'watch' && view !== 'nadfun' && view !== 'stocks'
  // While loading, the pager is hidden, so no further page can be asked for until the current one
  // has answered.
  if (!isPaged || loading || (rows.length === 0 && page === 1)) return null
  return (
    <div className="terminal-pager">
      <IconButton
        icon="back"
        label={t('discover.pager.prev')}
        disabled={page === 1}
        onClick={() => ask({ page: page - 1 })}
      />
      <span className="z-note">{t('discover.pager.page', { n: page })}</span>
      <IconButton
        icon="go"
        label={t('discover.pager.next')}
        disabled={!hasNextPage}
        onClick={() => ask({ page: page + 1 })}
      />
    </div>
  )
}
