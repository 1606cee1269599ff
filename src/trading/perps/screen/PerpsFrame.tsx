import './perps.css'

import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Button } from '#app/ui/Button.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { ActionLines } from '#trading/parts/ActionLines.tsx'
import type { PerpsTab } from '#trading/perps/core/ticket.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import type { Desk } from './useDesk.ts'

/** A venue's panel: its three tabs, what is wrong with its answers above them, and how an action ended below. */
export function PerpsFrame({
  title,
  note,
  desk,
  busy,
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
  const { venue, action, warnings } = desk
  const count = standing.positions
  const unanswered = busy ? undefined : desk.unanswered
  return (
    <Panel wide label={title} onClose={close}>
      <PanelBar title={title} note={note} onClose={close} closeDisabled={busy} />
      {outage && (
        <Notice tone="wait" icon="offline">
          {outage.sinceMs ? t('stale', { venue, time: formatClock(outage.sinceMs) }) : t('unread', { venue })}
        </Notice>
      )}
      {notices}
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
      <Footer stays={Boolean(unanswered ?? (action.status || action.said || action.problem || warnings[0]))}>
        {unanswered && (
          <WarningBox title={t('unanswered.title')}>
            <div className="z-perps__offer">
              <p>
                {t(`unanswered.${unanswered.kind}`, {
                  what: unanswered.what,
                  time: formatClock(unanswered.atMs),
                })}
              </p>
              <Button intent="ghost" onClick={() => desk.dismiss(unanswered.id)}>
                {t('unanswered.seen')}
              </Button>
            </div>
          </WarningBox>
        )}
        {warnings.map((warning) => (
          <Notice key={warning} tone="bad">
            {warning}
          </Notice>
        ))}
        <ActionLines action={warnings.length > 0 ? { ...action, said: undefined } : action} />
      </Footer>
      <p className="z-note z-center">{footer}</p>
    </Panel>
  )
}
