import { compareThreadsNewestFirst } from '#core/mail/mailLists.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { announceMailActivity } from './mailActivity.ts'
import { type Mailer, withMailRecords } from './Mailer.ts'
import type { MailMessage, MailThread } from './mailRecords.ts'

export const previewOf = (text: string): string => text.slice(0, 80)

/** The thread that is written to. */
export function currentThreadOf(threads: readonly MailThread[], contactKey: string): MailThread | undefined {
  return notSuperseded(threads).find((thread) => thread.contactKey === contactKey)
}

/** Newest first. A superseded session still receives; that shows on the thread which took its place. */
export async function listMailThreads({ stores, accountId }: Mailer): Promise<MailThread[]> {
  const threads = await stores.loadMailThreads(accountId)
  return notSuperseded(threads)
    .map((thread) => {
      const sessions = sessionsOf(threads, thread.sessionId)
      const { lastMessageAt, preview } =
        sessions.toReversed().toSorted(compareThreadsNewestFirst)[0] ?? thread
      return { ...thread, lastMessageAt, preview, unread: sessions.reduce((sum, one) => sum + one.unread, 0) }
    })
    .toSorted(compareThreadsNewestFirst)
}

/** Oldest first, with those of the sessions that it superseded and those that wait to be posted. */
export async function threadMessages(
  { stores, accountId }: Mailer,
  sessionId: string,
): Promise<MailMessage[]> {
  // The outbox first: a text is stored as posted before it leaves there, so it is never in neither.
  const sessions = sessionsOf(await stores.loadMailThreads(accountId), sessionId)
  const lists = await Promise.all(
    sessions.map(async (thread) => {
      const stored = await stores.loadMailMessages(accountId, thread.sessionId)
      const waiting = thread.outbox.map(({ message }) => message)
      return [...stored, ...waiting.filter(({ id }) => !stored.some((one) => one.id === id))]
    }),
  )
  return lists.flat().toSorted((a, b) => a.timestamp - b.timestamp)
}

export async function markThreadRead(mailer: Mailer, sessionId: string): Promise<void> {
  const { stores, accountId } = mailer
  const changed = await withMailRecords(mailer, async () => {
    const sessions = sessionsOf(await stores.loadMailThreads(accountId), sessionId)
    const unread = sessions.filter((thread) => thread.unread > 0)
    for (const thread of unread) await stores.patchMailThread(accountId, thread.sessionId, { unread: 0 })
    return unread.length > 0
  })
  if (changed) announceMailActivity()
}

/** A thread without messages on a verified session. It is not stored yet. */
export async function newThread(
  mailer: Mailer,
  { session, contactKey, rotation }: Pick<MailThread, 'session' | 'contactKey' | 'rotation'>,
  superseded?: MailThread,
): Promise<MailThread> {
  return {
    ...(await sessionFields(mailer, session)),
    contactKey,
    rotation,
    lastMessageAt: 0,
    lastReceivedAt: superseded?.lastReceivedAt ?? 0,
    unread: 0,
    preview: superseded?.preview ?? '',
    previous: superseded ? [...superseded.previous, superseded.sessionId] : [],
    pending: {},
    outbox: [],
  }
}

/** What a thread tells of its sealed session. */
export async function sessionFields({ keyring, accountId }: Mailer, session: Hex) {
  const { sessionId, role, epoch, lastRatchetAt, generation } = await keyring.mailSessionInfo(
    accountId,
    session,
  )
  return { session, sessionId, role, epoch, lastRatchetAt, generation }
}

function notSuperseded(threads: readonly MailThread[]): MailThread[] {
  const superseded = new Set(threads.flatMap(({ previous }) => previous))
  return threads.filter(({ sessionId }) => !superseded.has(sessionId))
}

/** The sessions of one conversation, oldest first, whichever of them is named. */
function sessionsOf(threads: readonly MailThread[], sessionId: string): MailThread[] {
  const idsOf = (thread: MailThread): string[] => [...thread.previous, thread.sessionId]
  const newest = notSuperseded(threads).find((thread) => idsOf(thread).includes(sessionId.toLowerCase()))
  return (newest ? idsOf(newest) : []).flatMap((id) => threads.find((one) => one.sessionId === id) ?? [])
}
