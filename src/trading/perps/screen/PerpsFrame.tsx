import './perps.css'

import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Columns } from '#app/ui/Columns.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { SteadyBox } from '#app/ui/SteadyBox.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { PerpsTab } from '#trading/perps/core/ticket.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import { DeskNews } from './DeskNews.tsx'
import type { Desk } from './useDesk.ts'

export function PerpsFrame({
  title,
  note,
  desk,
  busy,
  isKnown,
  outage,
  standing,
  tab,
  onTab,
  notices,
  views,
  footer,
  onClose,
}: {
  title: string
  note: string
  desk: Desk
  busy: boolean
  /** What decides the notices has been answered, or won't be. */
  isKnown: boolean
  /** The last read failed. `sinceMs` is the time of the values shown, 0 when there are none. */
  outage: { sinceMs: number } | undefined
  standing: { equityUsd: number | undefined; positions: number }
  tab: PerpsTab
  onTab: (tab: PerpsTab) => void
  notices: ReactNode
  views: Record<'markets' | 'ticket' | 'positions' | 'money', ReactNode>
  footer: string
  onClose: () => void
}) {
  const t = usePerpsT()
  const close = useBusyClose(onClose, busy)
  const { venue } = desk
  const count = standing.positions
  return (
    <Panel wide className="z-perps" label={title} onClose={close}>
      <PanelBar
        title={title}
        // In the place of the note, so that it moves nothing.
        note={
          outage?.sinceMs ? (
            <Money tone="wait">{t('stale', { time: formatClock(outage.sinceMs) })}</Money>
          ) : (
            note
          )
        }
        onClose={close}
        closeDisabled={busy}
      />
      <OnceKnown isKnown={isKnown}>
        <SteadyBox>
          {outage?.sinceMs === 0 && (
            <Notice tone="wait" icon="offline">
              {t('unread', { venue })}
            </Notice>
          )}
          {notices}
        </SteadyBox>
        <div className="z-group">
          <Tabs
            label={title}
            tabs={[
              { id: 'trade', text: t('tab.trade') },
              { id: 'positions', text: t('tab.positions'), count },
              { id: 'money', text: t('tab.money', { value: formatUsd(standing.equityUsd) }) },
            ]}
            open={tab}
            onOpen={onTab}
          >
            {tab === 'trade' ? (
              <Columns>
                {views.markets}
                {views.ticket}
                <div className="z-group z-perps__beside">{views.positions}</div>
              </Columns>
            ) : (
              views[tab]
            )}
          </Tabs>
        </div>
        {/* Beside a ticket the news stands with its button. */}
        {(tab !== 'trade' || !views.ticket) && (
          <Footer stays>
            <DeskNews desk={desk} busy={busy} />
          </Footer>
        )}
        <p className="z-note z-center">{footer}</p>
      </OnceKnown>
    </Panel>
  )
}
