import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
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
    <Rows>
      <Row
        mark={<Avatar address={senderMailAddress.toLowerCase()} size={40} />}
        name={<span className="z-note">{renderRichText(t('msg.req.wants'), { who })}</span>}
        note={<bdi>{preview}</bdi>}
      />
      <div className="z-row-foot">
        <div className="z-chips">
          <Button busy={busy} onClick={() => run(accept)}>
            {t('msg.req.accept')}
          </Button>
          <Button
            intent="plain"
            disabled={busy}
            onClick={() => run(() => ignoreMailRequest(mailer, sessionId))}
          >
            {t('msg.req.ignore')}
          </Button>
        </div>
      </div>
    </Rows>
  )
}
