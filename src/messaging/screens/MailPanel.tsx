import './mail.css'

import { useEffect, useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { mailerOf } from '#messaging/mailerOf.ts'
import { holdMailLoopFast } from '#messaging/mailLoop.ts'

import { MailCompose } from './MailCompose.tsx'
import { MailIdentitySettings } from './MailIdentitySettings.tsx'
import { MailThreadView } from './MailThreadView.tsx'
import { useMailT } from './texts.ts'

export function MailPanel({ account, initial, onClose }: PanelProps<'mail'>) {
  const t = useMailT()
  const mailer = mailerOf(account)
  const [view, setView] = useState(initial)
  const openThread = (sessionId: string, contactKey: string) =>
    setView({ is: 'thread', sessionId, contactKey })
  useEffect(holdMailLoopFast, [])
  return (
    <Panel label={t('msg.title')} onClose={onClose}>
      {view.is === 'thread' && (
        <MailThreadView mailer={mailer} {...view} onOpen={openThread} onBack={onClose} />
      )}
      {view.is === 'compose' && <MailCompose mailer={mailer} onOpen={openThread} onBack={onClose} />}
      {view.is === 'identity' && <MailIdentitySettings account={account} onBack={onClose} />}
    </Panel>
  )
}
