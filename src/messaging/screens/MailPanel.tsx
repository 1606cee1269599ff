import './mail.css'

import { useEffect, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { mailerOf } from '#messaging/mailerOf.ts'
import { holdMailLoopFast } from '#messaging/mailLoop.ts'

import { MailCompose } from './MailCompose.tsx'
import { MailIdentitySettings } from './MailIdentitySettings.tsx'
import { MailThreadView } from './MailThreadView.tsx'

export function MailPanel({ account, initial, onClose }: PanelProps<'mail'>) {
  const title = usePanelName()('mail')
  const mailer = mailerOf(account)
  const [view, setView] = useState(initial)
  const openThread = (sessionId: string, contactKey: string) =>
    setView({ is: 'thread', sessionId, contactKey })
  useEffect(holdMailLoopFast, [])
  return (
    <Panel label={title} onClose={onClose}>
      {view.is === 'thread' && (
        <MailThreadView mailer={mailer} {...view} onOpen={openThread} onBack={onClose} />
      )}
      {view.is === 'compose' && <MailCompose mailer={mailer} onOpen={openThread} onBack={onClose} />}
      {view.is === 'identity' && <MailIdentitySettings account={account} onBack={onClose} />}
    </Panel>
  )
}
