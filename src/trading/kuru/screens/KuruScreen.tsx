import './kuru.css'

import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'

import { DeskLines } from './DeskLines.tsx'
import { ReadFailure } from './ReadFailure.tsx'
import { useBookT } from './texts.ts'
import type { KuruDesk } from './useKuruDesk.ts'

export type KuruTab = 'trade' | 'orders' | 'account' | 'markets'

/** The trade tab shows the action's lines itself, at its button. */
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
  const { action } = desk
  const close = useBusyClose(onClose, action.busy)
  return (
    <Panel wide label={bar.title} onClose={close}>
      <PanelBar {...bar} onClose={close} closeDisabled={action.busy} />
      {banner}
      <Tabs
        label={t('kuru.tabs')}
        tabs={tabs.map((id) => ({ id, text: t(`kuru.tab.${id}`), count: id === 'orders' ? orderCount : 0 }))}
        open={tab}
        onOpen={onTab}
      >
        <ReadFailure error={error} again={() => void desk.refresh()} />
        {loading ? <Notice tone="wait">{t('kuru.readingBook')}</Notice> : children}
      </Tabs>
      {/* At the foot, where it pushes no other row under the pointer. */}
      {tab !== 'trade' && (
        <Footer stays>
          <DeskLines desk={desk} />
        </Footer>
      )}
    </Panel>
  )
}
