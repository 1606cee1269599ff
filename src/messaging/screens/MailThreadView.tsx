import { createElement, useCallback, useState } from 'react'

import { nameOf } from '#app/contacts/people.ts'
import type { ArgsOf } from '#app/navigation/PanelArgs.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { PartyNotes } from '#app/ui/flow/PartyNotes.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Bubble } from '#app/ui/talk/Bubble.tsx'
import { Conversation } from '#app/ui/talk/Conversation.tsx'
import { MessageComposer } from '#app/ui/talk/MessageComposer.tsx'
import { TalkPage } from '#app/ui/talk/TalkPage.tsx'
import { mailContactLabel, takenMailName } from '#core/mail/mailLists.ts'
import { PAYLINK_ESCROW } from '#config/deployment/payLinks.ts'
import { usePeople } from '#chains/people/usePeople.ts'
import { formatClock } from '#lib/format/time.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import type { MailMessage } from '#messaging/mailRecords.ts'
import { markThreadRead, threadMessages } from '#messaging/mailThreads.ts'
import { discardText, discardableText } from '#messaging/sending/discardText.ts'
import { type LongTextCost, longTextCost } from '#messaging/sending/longTextCost.ts'
import { postWaitingMail } from '#messaging/sending/postWaitingMail.ts'
import { sendMail } from '#messaging/sending/sendMail.ts'
import type { PayLinkPayload } from '#send/pay/core/payLink.ts'
import { nameNotes } from '#send/rules/nameNotes.tsx'
import { useRecipientT } from '#send/rules/texts.ts'

import { FriendFace } from './FriendFace.tsx'
import { LongTextSheet } from './LongTextSheet.tsx'
import { MessageText } from './MessageText.tsx'
import { PayPanelAbove } from './PayPanelAbove.tsx'
import { RefusedText } from './RefusedText.tsx'
import { SafetyNumberSheet } from './SafetyNumberSheet.tsx'
import { useMailT } from './texts.ts'
import { TryAgain } from './TryAgain.tsx'
import { useDraft } from './useDraft.ts'
import { tellRefusal, useMailAction } from './useMailAction.ts'
import { useMailRead } from './useMailRead.ts'

interface ThreadProps {
  mailer: Mailer
  sessionId: string
  contactKey: string
  /** A text goes on the contact's current thread, which may be another one. */
  onOpen: (sessionId: string, contactKey: string) => void
  /** Missing beside the list. */
  onBack?: () => void
}

export function MailThreadView({ mailer, sessionId, contactKey, onOpen, onBack }: ThreadProps) {
  const t = useMailT()
  const recipientT = useRecipientT()
  const payment = useSlot('PayMailContact')
  const account = useWalletStore(({ accounts }) => accounts.find(({ id }) => id === mailer.accountId))
  const read = useCallback(() => readThread(mailer, sessionId, contactKey), [mailer, sessionId, contactKey])
  const { value, error, again } = useMailRead(read, { live: true })
  const { messages = [], contact, discardable } = value ?? {}
  const { people } = usePeople()
  const { draft, write, hand } = useDraft(mailer, contactKey)
  const [isVerifying, setVerifying] = useState(false)
  const [paid, setPaid] = useState<MailContact>()
  const [payPanel, setPayPanel] = useState<ArgsOf<'pay'>>()
  const sending = useMailAction()
  const retrying = useMailAction()
  const name =
    nameOf(contactKey, people) ?? (contact ? mailContactLabel(contact) : `${contactKey.slice(0, 10)}…`)
  const [long, setLong] = useState<{ text: string; cost: LongTextCost }>()
  const send = async (text: string) => {
    setLong(undefined)
    const { message, posting } = await hand(text, () => sendMail(mailer, contactKey, text))
    void posting.then(tellRefusal)
    onOpen(message.sessionId, contactKey)
  }
  const check = async (text: string) => {
    const cost = await longTextCost(mailer, contactKey, text)
    return cost ? setLong({ text, cost }) : send(text)
  }
  const sender = { name: contact ? takenMailName(contact) : name, owner: contactKey }
  const ask = () => {
    setPaid(undefined)
    write([draft.trim(), t('msg.askText')].filter(Boolean).join('\n'))
  }
  const verify = contact && (
    <LinkButton onClick={() => setVerifying(true)}>
      {t(contact.verifiedInPerson ? 'msg.verified' : 'msg.verify')}
    </LinkButton>
  )
  return (
    <>
      <PanelBar
        title={name}
        mark={<FriendFace address={contactKey} people={people} />}
        note={verify}
        onBack={onBack}
      >
        {contact && payment && (
          <IconButton icon="send" label={t('msg.pay')} onClick={() => setPaid(contact)} />
        )}
      </PanelBar>
      {/* Whoever was let in may have taken a name that reads like a friend's. */}
      {contact && (
        <PartyNotes
          notes={nameNotes(recipientT, sender, people, 'pay', {
            namesake: t('msg.theirs', { verify: t('msg.verify') }),
          }).filter(({ tone }) => tone === 'bad')}
        />
      )}
      <TalkPage>
        <Conversation key={sessionId} label={t('msg.with', { name })} messages={messages}>
          {(message) => (
            <MailBubble
              key={message.id}
              message={message}
              onOpen={(payload) => setPayPanel({ payload, ...(message.direction === 'in' && { sender }) })}
            />
          )}
        </Conversation>
        {!value && Boolean(error) && <TryAgain text={t('msg.unreadable')} onClick={again} />}
        {messages.some(({ status }) => status === 'failed') && (
          <RefusedText
            mailer={mailer}
            account={account}
            contactKey={contactKey}
            busy={retrying.busy}
            onRetry={() => retrying.run(() => postWaitingMail(mailer).then(tellRefusal))}
          />
        )}
        {discardable && (
          <div className="z-chips">
            <Button intent="plain" onClick={() => retrying.run(() => discardText(mailer, discardable))}>
              {t('msg.discard')}
            </Button>
          </div>
        )}
        <MessageComposer
          label={t('msg.placeholder')}
          value={draft}
          onChange={write}
          send={t('msg.send')}
          busy={sending.busy}
          earlier={messages.flatMap(({ direction, body }) => (direction === 'out' ? [body] : []))}
          onSend={(text) => sending.run(() => check(text))}
        />
      </TalkPage>
      {long && (
        <LongTextSheet
          cost={long.cost}
          onSend={() => sending.run(() => send(long.text))}
          onClose={() => setLong(undefined)}
        />
      )}
      {paid &&
        account &&
        payment &&
        createElement(payment, {
          account,
          mailAddress: paid.mailAddress,
          name: takenMailName(paid),
          otherwise: (
            <Footer>
              <BigButton onClick={ask}>{t('msg.ask')}</BigButton>
              {PAYLINK_ESCROW && (
                <BigButton
                  variant="ghost"
                  onClick={() => {
                    setPaid(undefined)
                    setPayPanel({ mode: 'link' })
                  }}
                >
                  {t('msg.makeLink')}
                </BigButton>
              )}
            </Footer>
          ),
          onClose: () => setPaid(undefined),
        })}
      {payPanel && account && (
        <PayPanelAbove {...payPanel} account={account} onClose={() => setPayPanel(undefined)} />
      )}
      {isVerifying && contact && (
        <SafetyNumberSheet
          mailer={mailer}
          contact={contact}
          onClose={() => {
            setVerifying(false)
            again()
          }}
        />
      )}
    </>
  )
}

const STATES = { posted: 'sent', pending: 'sending', failed: 'failed' } as const

function MailBubble({
  message: { direction, status, timestamp, ratchet, body },
  onOpen,
}: {
  message: MailMessage
  onOpen: (link: PayLinkPayload) => void
}) {
  const t = useMailT()
  const mine = direction === 'out'
  const is = STATES[status]
  return (
    <Bubble
      mine={mine}
      time={formatClock(timestamp)}
      status={mine ? { is, text: t(`msg.st.${is}`) } : undefined}
      remark={ratchet ? { icon: 'lock', text: t('msg.newKeys') } : undefined}
    >
      <MessageText text={body} mine={mine} onOpen={onOpen} />
    </Bubble>
  )
}

async function readThread(mailer: Mailer, sessionId: string, contactKey: string) {
  const [messages, contact, discardable] = await Promise.all([
    threadMessages(mailer, sessionId),
    mailer.stores.findMailContact(mailer.accountId, contactKey),
    discardableText(mailer, contactKey),
  ])
  // If it fails, the count stays and the next read tries again.
  markThreadRead(mailer, sessionId).catch(() => undefined)
  return { messages, contact, discardable }
}
