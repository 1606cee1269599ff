import { useCallback, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import { identityKey } from '#messaging/identity/mailSettings.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import { listMailThreads } from '#messaging/mailThreads.ts'

import { MailThreadList } from './MailThreadList.tsx'
import { Onboard } from './Onboard.tsx'
import { useMailRead } from './useMailRead.ts'

interface MessagesProps {
  account: WalletAccount
  /** They have the screen to themselves: a conversation may open beside the list. */
  beside?: boolean
}

export function Messages({ account, beside = false }: MessagesProps) {
  const identity = useSettingsStore(({ mail }) => identityKey(account.id, mail.rotation))
  return <MessagesOf key={identity} account={account} beside={beside} identity={identity} />
}

function MessagesOf({ account, beside, identity }: Required<MessagesProps> & { identity: string }) {
  const title = usePanelName()('mail')
  const mailer = mailerOf(account)
  const isKnown = useSettingsStore(({ mail }) => identity in mail.onboarded)
  const status = useMailRead(useCallback(() => mailIdentityStatus(mailer), [mailer]))
  const { value: talks = [] } = useMailRead(useCallback(() => listMailThreads(mailer), [mailer]))
  // Once shown, the card stays until it is done: its last step comes after the publication.
  const [card, setCard] = useState<'shown' | 'done'>()
  const isUnpublished = status.value
    ? status.value.publishedBlock === null
    : Boolean(status.error) && !isKnown
  if (isUnpublished && !card) setCard('shown')
  if (card === 'done' || (isKnown && !card)) return <MailThreadList mailer={mailer} beside={beside} />
  return (
    <>
      <Section title={title}>
        {card ? (
          <Onboard embedded account={account} onDone={() => setCard('done')} />
        ) : (
          <GhostRows count={1} />
        )}
      </Section>
      {/* After a change to new keys they go on, whether or not those are ever paid for. */}
      {card && talks.length > 0 && <MailThreadList mailer={mailer} beside={false} />}
    </>
  )
}
