import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Columns } from '#app/ui/Columns.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { pushSupported } from '#orders/watches/pushAlerts.ts'
import { useWatchT } from '#orders/watches/texts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { ActiveWatches } from './ActiveWatches.tsx'
import { CopyTab } from './CopyTab.tsx'
import { PriceTab } from './PriceTab.tsx'
import { RadarTab } from './RadarTab.tsx'

const TABS = ['price', 'radar', 'copy'] as const

function tabOf(kind = ''): (typeof TABS)[number] {
  if (/^copytrade$/i.test(kind)) return 'copy'
  return /^(momentum|graduating)$/i.test(kind) ? 'radar' : 'price'
}

/** Nothing trades from here. */
export function LimitOrders({
  portfolio,
  initial = {},
  onClose,
}: PanelProps<'limits'> & { portfolio: Portfolio | undefined }) {
  const t = useWatchT()
  const title = usePanelName()('limits')
  const proposed = tabOf(initial.kind)
  const [tab, setTab] = useState(proposed)
  const prefill = tab === proposed ? initial : {}
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      {!pushSupported() && <Notice tone="wait">{t('limit.noPush')}</Notice>}
      <Columns>
        <Tabs
          label={title}
          tabs={TABS.map((id) => ({ id, text: t(`limit.tab.${id}`) }))}
          open={tab}
          onOpen={setTab}
        >
          {tab === 'price' && <PriceTab portfolio={portfolio} initial={prefill} />}
          {tab === 'radar' && <RadarTab initial={prefill} />}
          {tab === 'copy' && <CopyTab initial={prefill} />}
        </Tabs>
        <ActiveWatches />
      </Columns>
    </Panel>
  )
}
