/*
 * Draws what stands above the market table: the network choice, the summary figures, the search
 * and filter buttons, and the extra choices of the top feed. Two kinds of change leave from here.
 * ask alters the request for rows, while narrow alters the filter on them; the heat switch belongs
 * to the parent.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { Choices } from '#app/ui/Choices.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { Money } from '#app/ui/Money.tsx'
import { SearchField } from '#app/ui/SearchField.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { DISCOVER_NETWORKS, getChainDexes } from '#portfolio/pools/poolFeeds.ts'

import { compactNumber } from './core/figureTexts.ts'
import { metricsOf } from './core/shownRows.ts'
import { chainLabel, TERMINAL_VIEWS, TOP_SORTS } from './core/terminalViews.ts'
import { SignedChange } from './marketCells.tsx'
import { useDiscoverT } from './texts.ts'
import { useLoaded } from './useLoaded.ts'
import type { Terminal } from './useTerminal.ts'

/**
 * Built once when the module loads, so these labels don't follow later changes of state.
 */
const CHAINS = Object.keys(DISCOVER_NETWORKS).map((id) => ({ id, text: chainLabel(id) }))

interface ControlsProps {
  terminal: Terminal
  heat: boolean
  onHeat: (heat: boolean) => void
}

export function TerminalControls({ terminal, heat, onHeat }: ControlsProps) {
  const t = useDiscoverT()
  const common = useCommonT()
  const { request, filter, ask, narrow } = terminal
  // The feed behind the view, not the view's own id, decides which controls appear.
  const { feed } = TERMINAL_VIEWS[request.view]
  // nad.fun's list is the same whatever the chip says, so another network leaves it.
  const chooseChain = (chainId: string) =>
    ask({ chainId, ...(feed === 'nadfun' && chainId !== 'monad' && { view: 'trending' }) })
  // The network choice is hidden for the watchlist and for stocks. It stays for nad.fun, where a
  // chip other than 'monad' also asks for the trending view; in other cases the spread of false
  // adds nothing and the view is kept.
  return (
    <>
      {feed !== 'watch' && feed !== 'stocks' && (
        <Choices
          look="scroll"
          label={common('common.network')}
          choices={CHAINS}
          chosen={request.chainId}
          onChoose={chooseChain}
        />
      )}
      <div className="terminal-pair">
        <Metrics {...terminal} />
        <div className="terminal-filters">
          <SearchField
            purpose="text"
            label={t('discover.filter.search')}
            value={filter.search}
            onChange={(search) => narrow({ search })}
          />
          <button
            className="z-chip"
            type="button"
            aria-pressed={filter.noRedFlags}
            onClick={() => narrow({ noRedFlags: !filter.noRedFlags })}
          >
            {t('discover.filter.noRed')}
          </button>
          <button className="z-chip" type="button" aria-pressed={heat} onClick={() => onHeat(!heat)}>
            {t('discover.filter.heat')}
          </button>
        </div>
      </div>
      {feed === 'top' && <TopChoices {...terminal} />}
    </>
  )
}

function Metrics({ rows, loading, live }: Terminal) {
  const t = useDiscoverT()
  // Feeds always have markets, so an empty one hasn't answered.
  const isUnknown = loading || !live
  // Taken from the same rows as the table, so the figures follow the search and the filters.
  const { volume, averageChange, flagged } = metricsOf(rows)
  // A dash means not known, and 0 means counted and none found. The volume needs no check of its
  // own because compactNumber already turns 0 into a dash. Only a flagged count above 0 gets the
  // bad tone.
  return (
    <Figures
      figures={{
        [t('discover.metric.markets')]: isUnknown ? '—' : rows.length,
        [t('discover.metric.vol')]: compactNumber(volume),
        [t('discover.metric.avg')]:
          averageChange === undefined ? '—' : <SignedChange percent={averageChange} />,
        [t('discover.metric.flagged')]: isUnknown ? (
          '—'
        ) : flagged > 0 ? (
          <Money tone="bad">{flagged}</Money>
        ) : (
          0
        ),
      }}
    />
  )
}

function TopChoices({ request: { chainId, dex, topSort }, ask }: Terminal) {
  const t = useDiscoverT()
  // The network is part of the key, so each one has its own list of exchanges. Until it has
  // loaded, only the choice for all of them is offered.
  const dexes = useLoaded(['dexes', chainId], () => getChainDexes(chainId)) ?? []
  // Each choice passes only the field that it changes.
  return (
    <div className="terminal-pair z-pane z-rows z-rows--tight">
      <SelectRow
        label="DEX"
        icon="trade"
        bare
        options={[
          { id: '', text: t('discover.filter.allDex') },
          ...dexes.map(({ id, name }) => ({ id, text: name })),
        ]}
        chosen={dex}
        onChoose={(id) => ask({ dex: id })}
      />
      <SelectRow
        label={t('discover.sort')}
        icon="filter"
        bare
        options={TOP_SORTS.map(({ id, text }) => ({ id, text: t(text) }))}
        chosen={topSort}
        onChoose={(id) => ask({ topSort: id })}
      />
    </div>
  )
}
