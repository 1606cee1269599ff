import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import type { Mailer } from '#messaging/Mailer.ts'
import { lookForMailNow } from '#messaging/mailLoop.ts'
import type { MailRequest } from '#messaging/mailRecords.ts'
import { acceptMailRequest, ignoreMailRequest } from '#messaging/receiving/mailRequests.ts'

import { useMailT } from './texts.ts'
import { useMailAction } from './useMailAction.ts'

export function MailRequestCard({ mailer, request }: { mailer: Mailer; request: MailRequest }) {
  const t = useMailT()
  const { busy, run } = useMailAction()
  const { sessionId, senderMailAddress, preview } = request
  const who = () => <b className="z-mono">{senderMailAddress.slice(0, 10)}…</b>
  const accept = async () => {
    await acceptMailRequest(mailer, sessionId)
    lookForMailNow()
  }
  return (
    <Pane>
      <p>{renderRichText(t('msg.req.wants'), { who })}</p>
      <p className="z-text mail-line" dir="auto">
        {preview}
      </p>
      <div className="z-pair">
        <Button
          intent="ghost"
          disabled={busy}
          onClick={() => run(() => ignoreMailRequest(mailer, sessionId))}
        >
          {t('msg.req.ignore')}
        </Button>
        <Button busy={busy} onClick={() => run(accept)}>
          {t('msg.req.accept')}
        </Button>
      </div>
    </Pane>
  )
}
