import { useState } from 'react'

import { nameOf } from '#app/contacts/people.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { toast } from '#app/ui/toast.ts'
import { usePeople } from '#chains/people/usePeople.ts'
import { mailContactLabel } from '#core/mail/mailLists.ts'
import { isUserError } from '#lib/UserError.ts'
import { VERIFIED_KEYS_CHANGED } from '#messaging/contacts/savedContacts.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { lookForMailNow } from '#messaging/mailLoop.ts'
import type { MailRequest } from '#messaging/mailRecords.ts'
import { acceptMailRequest, ignoreMailRequest } from '#messaging/receiving/mailRequests.ts'

import { MessagePreview } from './MessageText.tsx'
import { NewKeysSheet } from './NewKeysSheet.tsx'
import { useMailT } from './texts.ts'
import { useMailAction } from './useMailAction.ts'

export function MailRequestCard({
  mailer,
  request,
  name,
}: {
  mailer: Mailer
  request: MailRequest
  /** The name of the saved contact who has signed it. */
  name: string | undefined
}) {
  const t = useMailT()
  const { busy, run } = useMailAction()
  const { people } = usePeople()
  /** Whose keys have changed. */
  const [changed, setChanged] = useState<string>()
  const { sessionId, senderMailAddress, preview } = request
  const address = `${senderMailAddress.slice(0, 10)}…`
  const who = () => <b className={name ? undefined : 'z-mono'}>{name ?? address}</b>
  const accept = async (takeNewKeys: boolean) => {
    setChanged(undefined)
    try {
      await acceptMailRequest(mailer, sessionId, { takeNewKeys })
    } catch (error) {
      if (!isUserError(error, VERIFIED_KEYS_CHANGED)) throw error
      setChanged(nameOf(senderMailAddress, people) ?? address)
    }
    lookForMailNow()
  }
  const ignore = async () => {
    const blocked = await ignoreMailRequest(mailer, sessionId)
    if (blocked) toast(t('msg.req.blocked', { name: mailContactLabel(blocked) }), 'info', 6000)
  }
  return (
    <Rows>
      <Row
        mark={<Avatar address={senderMailAddress.toLowerCase()} size={40} />}
        name={<span className="z-note">{renderRichText(t('msg.req.wants'), { who })}</span>}
        note={<MessagePreview text={preview} />}
      />
      <div className="z-row-foot">
        <div className="z-chips">
          <Button busy={busy} onClick={() => run(() => accept(false))}>
            {t('msg.req.accept')}
          </Button>
          <Button intent="plain" disabled={busy} onClick={() => run(ignore)}>
            {t('msg.req.ignore')}
          </Button>
        </div>
      </div>
      {changed && (
        <NewKeysSheet
          name={changed}
          onUse={() => run(() => accept(true))}
          onClose={() => setChanged(undefined)}
        />
      )}
    </Rows>
  )
}
