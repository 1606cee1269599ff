/*
 * Draws a messaging panel with a list of conversations beside the open thread. `Messages` holds
 * which name is open, and `Thread` holds that conversation's messages and draft. The thread is
 * keyed by name, so choosing another one mounts it afresh: a draft or a message sent earlier is
 * gone on return. Going back clears the open name, which leaves the placeholder to show.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { ListDetail } from '#app/ui/ListDetail.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { Bubble } from '#app/ui/talk/Bubble.tsx'
import { Conversation } from '#app/ui/talk/Conversation.tsx'
import { MessageComposer } from '#app/ui/talk/MessageComposer.tsx'
import { TalkPage } from '#app/ui/talk/TalkPage.tsx'
import { UnreadCount } from '#app/ui/talk/UnreadCount.tsx'
import { toast } from '#app/ui/toast.ts'

/**
 * One entry of a thread. Who wrote it is not stored but read from `status`.
 */
interface Message {
  text: string
  /**
   * Set only on the user's own messages: `Thread` draws a bubble as `mine` when this is present.
   * Leaving it out therefore turns a message into a received one.
   */
  status?: keyof typeof statusTexts
  /**
   * Puts a lock remark with the text "New keys" on the bubble.
   */
  newKeys?: boolean
}

/**
 * The keys are also the allowed values of `Message.status`, so a new status is added here and the
 * type follows.
 */
const statusTexts = { sent: 'Sent', sending: 'Sending', failed: 'Not sent' }
/**
 * 4,995 generated messages and five written ones make the 5,000. Every third, beginning with the
 * first (Message 1, 4, 7), gets a status and so counts as sent by the user. For the others `false`
 * is spread, which adds no field. The written ones come last and cover the special looks: new
 * keys, a line break with a long address, and the three statuses.
 */
const history: Message[] = [
  ...Array.from({ length: 4995 }, (_, at): Message => ({
    text: `Message ${at + 1}`,
    ...(at % 3 === 0 && { status: 'sent' }),
  })),
  { text: 'Got them. Row F, seats 11 and 12', newKeys: true },
  { text: 'Pay to\n0x71C7656EC7ab88b098defB751B7401B5f6d8976F' },
  { text: 'Sending you my half tonight', status: 'sent' },
  { text: 'Shall we eat before?', status: 'failed' },
  { text: 'See you at the north gate', status: 'sending' },
]
/**
 * One row per entry, in this order. The counts try a small number, one of three digits, and zero.
 */
const unread = { '@mira': 2, '@kenji': 128, '@noor': 0 }

/** Mira's thread has 5,000 messages, the others none. */
export function Messages() {
  // Undefined means no conversation is open; `detail` is then undefined too.
  const [open, setOpen] = useState<string | undefined>('@mira')
  return (
    <Panel wide label="Messages">
      <PanelBar title="Messages" onClose={() => undefined}>
        <Button intent="ghost" onClick={() => toast('Rule hit: MON', 'alert', 60_000)}>
          Notice
        </Button>
      </PanelBar>
      <ListDetail
        list={
          <Rows>
            {Object.entries(unread).map(([name, count]) => (
              <Row
                key={name}
                mark={<Avatar address={name} size={40} />}
                name={name}
                note="See you at the north gate"
                value={<UnreadCount count={count} />}
                current={name === open}
                onClick={() => setOpen(name)}
              />
            ))}
          </Rows>
        }
        detail={open && <Thread key={open} name={open} />}
        placeholder={<p className="z-text">Choose a conversation.</p>}
        onBack={() => setOpen(undefined)}
      />
    </Panel>
  )
}

/**
 * Shows one conversation and lets the user add to it. It relies on its parent's `key` to start
 * over for another name, because both states read their starting value only on mount.
 */
function Thread({ name }: { name: string }) {
  const [messages, setMessages] = useState(name === '@mira' ? history : [])
  const [draft, setDraft] = useState('')
  return (
    <TalkPage>
      <Conversation
        label={`Messages with ${name}`}
        messages={messages}
        empty={<p className="z-text">No messages yet</p>}
      >
        {({ text, status, newKeys }, at) => (
          <Bubble
            key={at}
            mine={status !== undefined}
            time="14:02"
            status={status && { is: status, text: statusTexts[status] }}
            remark={newKeys ? { icon: 'lock', text: 'New keys' } : undefined}
          >
            {text}
          </Bubble>
        )}
      </Conversation>
      <MessageComposer
        earlier={[]}
        label="Message"
        value={draft}
        onChange={setDraft}
        send="Send"
        onSend={(text) => {
          // Builds a new array, leaving the shared `history` untouched. Appending at the end also
          // keeps the bubbles' index keys right; inserting earlier would shift them. The message
          // stays at "Sending", as no later step changes its status.
          setMessages([...messages, { text, status: 'sending' }])
          // The composer shows `draft`, so it empties only when this is cleared.
          setDraft('')
        }}
      />
    </TalkPage>
  )
}
