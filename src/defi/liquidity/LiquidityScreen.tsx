import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { ActionNews } from '#defi/lending/markets/screens/ActionNews.tsx'

import { useLiquidityT } from './texts.ts'
import type { LiquidityAction } from './useLiquidityAction.ts'

/** What the action does stays in sight, wherever its button was. */
export function LiquidityScreen({
  title,
  subtitle,
  run: { action, justDone },
  onClose,
  children,
}: {
  title: string
  subtitle: string
  run: LiquidityAction
  onClose: () => void
  children: ReactNode
}) {
  const t = useLiquidityT()
  const close = useBusyClose(onClose, action.busy)
  return (
    <Panel label={title} onClose={close}>
      <PanelBar title={title} note={subtitle} onClose={close} closeDisabled={action.busy} />
      <div className="z-group">{children}</div>
      {(action.busy || action.problem || justDone) && (
        <Footer stays>
          <ActionNews action={action} />
          {justDone && !action.busy && !action.problem && (
            <div role="status">
              <Notice tone="good">{t('shared.done')}</Notice>
            </div>
          )}
        </Footer>
      )}
    </Panel>
  )
}
