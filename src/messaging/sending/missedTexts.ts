import { splitMailText } from '#messaging/core/splitMailText.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailMessage, MailThread, OutgoingText } from '#messaging/mailRecords.ts'
import { conversationWith } from '#messaging/mailThreads.ts'

const MOST_TEXTS = 20
/** Within this time, a text of theirs may have been written before ours arrived. */
const CROSSING_MS = 3_600_000

/**
 * For a device that the contact has just begun to write from: what no device of theirs has got and written after. They
 * may have lost the one that it went to.
 */
export async function missedTexts(
  mailer: Mailer,
  { contactKey, sessionId }: Pick<MailThread, 'contactKey' | 'sessionId'>,
): Promise<OutgoingText[]> {
  const sessions = conversationWith(await mailer.stores.loadMailThreads(mailer.accountId), contactKey)
  const talks = await talksOn(mailer, sessions)
  // Texts that haven't begun to go out will reach the new session by themselves.
  const begun = sessions.flatMap(({ outbox }) =>
    outbox.filter((text) => !text.isDiscarded && (text.sessions ?? text.posts.length > 0)),
  )
  const texts = new Map<string, MailMessage>()
  for (const message of [...talks.flatMap((talk) => talk.messages), ...begun.map((text) => text.message)])
    if (message.direction === 'out' && !talks.some((talk) => isHeardAfter(talk, message)))
      texts.set(message.id, message)
  return [...texts.values()]
    .toSorted((a, b) => a.timestamp - b.timestamp)
    .slice(-MOST_TEXTS)
    .map((message) => ({
      message: { ...message, sessionId, status: 'pending', txHash: null, block: null },
      posts: [],
      parts: splitMailText(message.body, false).chunks,
      sessions: [sessionId],
    }))
}

interface Talk {
  readonly messages: readonly MailMessage[]
  readonly begunAt: number
  readonly heardAt: number
}

async function talksOn({ stores, accountId }: Mailer, oldestFirst: readonly MailThread[]): Promise<Talk[]> {
  const talks = new Map<string, Talk>()
  const known = new Set<string>()
  for (const { sessionId, previous, lastReceivedAt } of oldestFirst) {
    const messages = await stores.loadMailMessages(accountId, sessionId)
    const times = messages.filter(({ id }) => !known.has(id)).map(({ timestamp }) => timestamp)
    // A session that replaced another leads to the same device, so the earlier start counts.
    const before = previous.flatMap((one) => talks.get(one)?.begunAt ?? [])
    talks.set(sessionId, { messages, begunAt: Math.min(...times, ...before), heardAt: lastReceivedAt })
    for (const { id } of messages) known.add(id)
  }
  return [...talks.values()]
}

/** A text is stored on one of the sessions that it went to, and on each that got a copy later. */
function isHeardAfter({ messages, begunAt, heardAt }: Talk, { id, timestamp }: MailMessage): boolean {
  const own = messages.find((one) => one.id === id)
  if (!own) return begunAt <= timestamp - CROSSING_MS && timestamp <= heardAt - CROSSING_MS
  const isAfter = (one: MailMessage) =>
    own.block !== null &&
    one.block !== null &&
    one.block > own.block &&
    one.timestamp >= timestamp + CROSSING_MS
  return messages.some((one) => one.direction === 'in' && isAfter(one))
}
