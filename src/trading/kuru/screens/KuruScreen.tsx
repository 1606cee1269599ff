import './kuru.css'

import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { activeChain } from '#chains/activeChain.ts'
import { KURU2_CHAIN } from '#portfolio/kuru/core/kuru2Markets.ts'
import { kuruT } from '#trading/kuru/texts.ts'
import { ActionLines } from '#trading/parts/ActionLines.tsx'

import { ReadFailure } from './ReadFailure.tsx'
import { useBookT } from './texts.ts'
import type { KuruDesk } from './useKuruDesk.ts'

export type KuruTab = 'trade' | 'orders' | 'account' | 'markets'

/** The frame of both protocols' screens. The trade tab shows the action's lines itself, at its button. */
export function KuruScreen({
  bar,
  banner,
  tabs,
  tab,
  onTab,
  orderCount,
  desk,
  loading,
  error,
  onClose,
  children,
}: {
  bar: { title: string; note: string; children?: ReactNode; onBack?: (() => void) | undefined }
  banner: ReactNode
  tabs: readonly KuruTab[]
  tab: KuruTab
  onTab: (tab: KuruTab) => void
  orderCount: number
  desk: KuruDesk
  loading: boolean
  error: unknown
  onClose: () => void
  children: ReactNode
}) {
  const t = useBookT()
  const { action, earlier } = desk
  const close = useBusyClose(onClose, action.busy)
  const count = (id: KuruTab) => (id === 'orders' && orderCount > 0 ? ` · ${orderCount}` : '')
  return (
    <Panel wide label={bar.title} onClose={close}>
      <PanelBar {...bar} onClose={close} closeDisabled={action.busy} />
      {banner}
      <Tabs
        label={t('kuru.tabs')}
        tabs={tabs.map((id) => ({ id, text: t(`kuru.tab.${id}`) + count(id) }))}
        open={tab}
        onOpen={onTab}
      >
        <ReadFailure error={error} />
        {earlier && (
          <Notice tone="wait">
            {kuruT('earlierOpen')}{' '}
            <ReceiptLink
              hash={earlier.hash}
              href={`${activeChain(KURU2_CHAIN).explorer}/tx/${earlier.hash}`}
            />
          </Notice>
        )}
        {tab !== 'trade' && <ActionLines action={action} />}
        {loading ? <Notice tone="wait">{t('kuru.readingBook')}</Notice> : children}
      </Tabs>
    </Panel>
  )
}
