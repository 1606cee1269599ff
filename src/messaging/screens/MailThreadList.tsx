import './mail.css'

import { useCallback, useEffect, useState } from 'react'

import { nameOf, type Person } from '#app/contacts/people.ts'
import { usePanelName } from '#app/guide/features/panelNames.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { ListDetail } from '#app/ui/ListDetail.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { PagedRows } from '#app/ui/PagedRows.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Section } from '#app/ui/Section.tsx'
import { UnreadCount } from '#app/ui/talk/UnreadCount.tsx'
import { useWideScreen } from '#app/ui/useWideScreen.ts'
import { usePeople } from '#chains/people/usePeople.ts'
import { formatClock } from '#lib/format/time.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { holdMailLoopFast } from '#messaging/mailLoop.ts'
import type { MailThread } from '#messaging/mailRecords.ts'
import { listMailThreads } from '#messaging/mailThreads.ts'
import type { MailView } from '#messaging/panelArgs.ts'
import { requestFrom } from '#messaging/receiving/mailRequests.ts'

import { FriendFace } from './FriendFace.tsx'
import { MailRequestCard } from './MailRequestCard.tsx'
import { MailThreadView } from './MailThreadView.tsx'
import { MessagePreview } from './MessageText.tsx'
import { TryAgain } from './TryAgain.tsx'
import { useMailT } from './texts.ts'
import { useMailRead } from './useMailRead.ts'

interface OneThread {
  readonly sessionId: string
  readonly contactKey: string
}

/** With `beside` a conversation opens next to the list, where a large screen has room for both; else as a panel. */
export function MailThreadList({ mailer, beside }: { mailer: Mailer; beside: boolean }) {
  const t = useMailT()
  const title = usePanelName()('mail')
  const panels = usePanels()
  const isBeside = useWideScreen() && beside
  const [chosen, setChosen] = useState<OneThread>()
  const shown = isBeside ? chosen : undefined
  const open = (initial: MailView) => {
    if (isBeside && initial.is === 'thread') setChosen(initial)
    else panels.open('mail', { initial })
  }
  const { people } = usePeople()
  const read = useCallback(() => readLists(mailer), [mailer])
  const { value: lists, error, again } = useMailRead(read, { live: true })
  useEffect(holdMailLoopFast, [])
  const verbs = (
    <span className="mail-verbs">
      <IconButton icon="key" label={t('msg.identity')} onClick={() => open({ is: 'identity' })} />
      <IconButton icon="edit" label={t('msg.new')} onClick={() => open({ is: 'compose' })} />
    </span>
  )
  const list = (
    <Section title={title} aside={verbs}>
      <div className="z-group">
        {!lists &&
          (error ? <TryAgain text={t('msg.unreadable')} onClick={again} /> : <GhostRows count={1} />)}
        {lists && lists.requests.length > 0 && <h3 className="z-sub">{t('msg.requests')}</h3>}
        {/* strangers decide how many there are */}
        <LongList items={lists?.requests ?? []} className="z-group">
          {({ request, name }) => (
            <MailRequestCard
              key={request.sessionId}
              mailer={mailer}
              request={request}
              name={name && (nameOf(request.senderMailAddress, people) ?? name)}
            />
          )}
        </LongList>
        {lists?.threads.length === 0 && <p className="z-text">{t('msg.empty')}</p>}
        {lists && lists.threads.length > 0 && (
          <PagedRows items={lists.threads}>
            {({ thread, name }) => (
              <ThreadRow
                key={thread.sessionId}
                thread={thread}
                name={nameOf(thread.contactKey, people) ?? name}
                people={people}
                current={thread.contactKey === shown?.contactKey}
                open={open}
              />
            )}
          </PagedRows>
        )}
        <p className="z-note">{t('msg.foot')}</p>
      </div>
    </Section>
  )
  if (!isBeside) return list
  return (
    <ListDetail
      list={list}
      detail={
        shown && (
          <MailThreadView
            key={shown.contactKey}
            mailer={mailer}
            {...shown}
            onOpen={(sessionId, contactKey) => setChosen({ sessionId, contactKey })}
          />
        )
      }
      onBack={() => setChosen(undefined)}
    />
  )
}

function ThreadRow({
  thread,
  name,
  people,
  current,
  open,
}: {
  thread: MailThread
  name: string
  people: readonly Person[]
  current: boolean
  open: (view: MailView) => void
}) {
  const t = useMailT()
  const { sessionId, contactKey, epoch, preview, unread, lastMessageAt } = thread
  return (
    <Row
      mark={<FriendFace address={contactKey} people={people} />}
      name={
        <>
          {name}
          {epoch >= 2 && (
            <span className="mail-lock" role="img" aria-label={t('msg.fsTitle')} title={t('msg.fsTitle')}>
              <Icon name="lock" small />
            </span>
          )}
        </>
      }
      note={<MessagePreview text={preview} />}
      value={<UnreadCount count={unread} />}
      under={formatClock(lastMessageAt)}
      current={current}
      onClick={() => open({ is: 'thread', sessionId, contactKey })}
    />
  )
}

async function readLists(mailer: Mailer) {
  const { stores, accountId } = mailer
  const [threads, requests, contacts] = await Promise.all([
    listMailThreads(mailer),
    stores.loadMailRequests(accountId),
    stores.loadMailContacts(accountId),
  ])
  const labelOf = (key: string) =>
    contacts.find((one) => one.key === key)?.displayName ?? `${key.slice(0, 8)}…`
  const named = requests.map(async (request) => ({
    request,
    name: (await requestFrom(mailer, request, contacts))?.displayName,
  }))
  return {
    requests: await Promise.all(named),
    threads: threads.map((thread) => ({ thread, name: labelOf(thread.contactKey) })),
  }
}
