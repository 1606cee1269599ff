import { useCallback } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { mailContactLabel } from '#core/mail/mailLists.ts'
import { mailSafetyNumberFor, markContactVerified } from '#messaging/contacts/savedContacts.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailContact } from '#messaging/mailRecords.ts'

import { useMailT } from './texts.ts'
import { useMailAction } from './useMailAction.ts'
import { useMailRead } from './useMailRead.ts'

export function SafetyNumberSheet({
  mailer,
  contact,
  onClose,
}: {
  mailer: Mailer
  contact: MailContact
  onClose: () => void
}) {
  const t = useMailT()
  const { key } = contact
  const { value: number } = useMailRead(useCallback(() => mailSafetyNumberFor(mailer, key), [mailer, key]))
  const { busy, run } = useMailAction()
  return (
    <BottomSheet title={t('msg.verify.title', { name: mailContactLabel(contact) })} onClose={onClose}>
      <p className="z-text">{t('msg.verify.lead')}</p>
      <Pane>
        <p className="z-mono mail-safety">{number ?? '…'}</p>
      </Pane>
      <Footer>
        {!contact.verifiedInPerson && (
          <BigButton
            busy={busy}
            disabled={!number}
            onClick={() => run(() => markContactVerified(mailer, key).then(onClose))}
          >
            {t('msg.markVerified')}
          </BigButton>
        )}
        <BigButton
          variant="ghost"
          icon="copy"
          disabled={!number}
          onClick={() => void copyText(number ?? '', t('msg.safetyNumber'))}
        >
          {t('msg.copy')}
        </BigButton>
      </Footer>
    </BottomSheet>
  )
}
