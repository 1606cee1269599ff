/*
 * Lays out the panel of one private coin, with its balance and facts on one side and its action
 * tiles on the other. The caller supplies the texts, figures and tiles; the component itself
 * decides only what privacy mode hides and when a balance is marked as last known.
 */
import type { ReactNode } from 'react'

import { AmountLead } from '#app/ui/AmountLead.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { type FactList, Facts } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { type Tile, Tiles } from '#app/ui/Tiles.tsx'
import { useSettingsStore } from '#app/settings/settings.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { PrivateCoinSummary } from '#portfolio/core/splitPrivateHoldings.ts'

import { usePrivacyHubT } from './texts.ts'

export function CoinHub({
  mark,
  title,
  sub,
  symbol,
  coin,
  lines,
  tiles,
  about,
  onClose,
  children,
}: {
  mark: ReactNode
  title: string
  sub: string
  symbol: string
  /**
   * When `stale` is set, the dollar value is followed by the mark that these are the last known
   * figures.
   */
  coin: PrivateCoinSummary
  /**
   * Hidden along with the amount in privacy mode, so figures may go here. `about` stays visible
   * and shouldn't contain any.
   */
  lines: FactList
  tiles: readonly Tile[]
  /**
   * Shown below the balance whether or not privacy mode is on.
   */
  about: ReactNode
  onClose: () => void
  /** The block that a tile has opened. */
  children: ReactNode
}) {
  const t = usePrivacyHubT()
  // Privacy mode replaces the amount and the facts with a notice. The tiles and the block they
  // open stay usable.
  const isPaused = useSettingsStore((settings) => settings.privacyMode)
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar mark={mark} title={title} note={sub} onClose={onClose} />
      <Columns>
        <section className="z-group" aria-label={t('hub.private')}>
          {isPaused ? (
            <Notice icon="eyeOff">{t('hub.paused')}</Notice>
          ) : (
            <>
              <AmountLead
                mark={null}
                amount={formatCoinAmount(coin.total)}
                symbol={symbol}
                note={
                  <>
                    {formatUsd(coin.usd)} {coin.stale && <Money tone="wait">· {t('hub.lastKnown')}</Money>}
                  </>
                }
              />
              <Facts pane facts={lines} />
            </>
          )}
          <p className="z-note">{about}</p>
        </section>
        <div className="z-group">
          <Tiles label={t('hub.tiles')} tiles={tiles} />
          {children}
        </div>
      </Columns>
    </Panel>
  )
}
