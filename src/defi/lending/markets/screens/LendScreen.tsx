/*
 * Frames a lending screen: first a risk gate, then the panel with its controls. One action is
 * created here and shared through context, so the fields and buttons inside take turns. Its news
 * appears beside the control that started it, or at the top when no control on the screen owns it.
 */
import { type ReactNode, useState } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { RiskGate } from '#app/ui/trade/RiskGate.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { readLocalFlag, writeLocalFlag } from '#lib/localFlag.ts'

import { ActionNews } from './ActionNews.tsx'
import { useLendT } from './texts.ts'
import { LendActionContext, useLendAction } from './useLendAction.ts'

interface Gate {
  /** Where the yes is kept. */
  flag: string
  title: string
  risks: readonly { title: string; body: string }[]
}

/** The frame of both lending screens. */
export function LendScreen({
  account,
  title,
  subtitle,
  footer,
  gate,
  onClose,
  children,
}: {
  account: WalletAccount
  title: string
  subtitle: string
  footer: string
  gate: Gate
  onClose: () => void
  children: ReactNode
}) {
  const t = useLendT()
  // Read from storage once, on the first render; later changes come through `setAcknowledged`.
  const [acknowledged, setAcknowledged] = useState(() => readLocalFlag(gate.flag))
  // Called before the gate's early return, because hooks must run in the same order on each
  // render.
  const shared = useLendAction(account)
  const { action, starter } = shared
  // The panel closes through this wrapper, which knows whether an action is busy. The gate uses
  // plain `onClose`, as no control is mounted there to start one.
  const close = useBusyClose(onClose, action.busy)
  if (!acknowledged) {
    return (
      <RiskGate
        title={gate.title}
        heading={t('lend.gate.read')}
        risks={gate.risks}
        agreement={t('lend.gate.ack')}
        accept={t('lend.gate.accept')}
        onAccept={() => {
          // Stored for later visits; the state beside it opens the screen now.
          writeLocalFlag(gate.flag, true)
          setAcknowledged(true)
        }}
        onClose={onClose}
      />
    )
  }
  return (
    <Panel label={title} onClose={close}>
      <PanelBar title={title} note={subtitle} onClose={close} closeDisabled={action.busy} />
      <div className="z-group">
        {starter === undefined && <ActionNews action={action} />}
        <LendActionContext value={shared}>{children}</LendActionContext>
        <p className="z-note z-center">{footer}</p>
      </div>
      {shared.justDone && (
        <Footer stays>
          <div role="status">
            <Notice tone="good">{t('lend.done')}</Notice>
          </div>
        </Footer>
      )}
    </Panel>
  )
}
