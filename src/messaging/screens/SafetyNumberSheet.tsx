import { useCallback } from 'react'

import { nameOf, whoIs, whomMeans } from '#app/contacts/people.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Footer } from '#app/ui/Footer.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { usePeople } from '#chains/people/usePeople.ts'
import { mailContactLabel, takenMailName } from '#core/mail/mailLists.ts'
import { mailSafetyNumberFor, markContactVerified } from '#messaging/contacts/savedContacts.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import { TieAnswer } from '#send/rules/TieAnswer.tsx'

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
  const { people } = usePeople()
  // A friend who was compared is never questioned, so this is where they and their contact become one.
  const isSaved = whoIs(key, people)?.how.has('saved')
  const called = isSaved ? [] : whomMeans(takenMailName(contact).replace('@', ''), people)
  return (
    <BottomSheet
      title={t('msg.verify.title', { name: nameOf(key, people) ?? mailContactLabel(contact) })}
      onClose={onClose}
    >
      <p className="z-text">{t('msg.verify.lead')}</p>
      <Pane>
        <p className="z-mono mail-safety">{number ?? '…'}</p>
      </Pane>
      <TieAnswer
        person={{ name: takenMailName(contact), owner: key }}
        contacts={called.flatMap(({ contacts }) => contacts.slice(0, 1))}
        isVerified={contact.verifiedInPerson}
      />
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
