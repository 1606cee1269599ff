import { splitMailText } from '#messaging/core/splitMailText.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailMessage, MailThread, OutgoingText } from '#messaging/mailRecords.ts'
import { conversationWith } from '#messaging/mailThreads.ts'

const MOST_TEXTS = 20
/** What they wrote may have crossed ours. */
const CROSSING_MS = 3_600_000

/**
 * For the outbox of a session with a device that the contact has just begun to write from: what was sent since they were
 * last heard. They may have lost the device that it went to.
 */
export async function missedTexts(
  { stores, accountId }: Mailer,
  { contactKey, sessionId }: Pick<MailThread, 'contactKey' | 'sessionId'>,
): Promise<OutgoingText[]> {
  const sessions = conversationWith(await stores.loadMailThreads(accountId), contactKey)
  const heardAt = Math.max(0, ...sessions.map(({ lastReceivedAt }) => lastReceivedAt))
  const stored = await Promise.all(
    sessions.map((thread) => stores.loadMailMessages(accountId, thread.sessionId)),
  )
  // What has not begun to go out will go to this session anyway.
  const begun = sessions.flatMap(({ outbox }) =>
    outbox.filter((text) => !text.isDiscarded && (text.sessions ?? text.posts.length > 0)),
  )
  const texts = new Map<string, MailMessage>()
  for (const message of [...stored.flat(), ...begun.map(({ message: one }) => one)])
    if (message.direction === 'out' && message.timestamp > heardAt - CROSSING_MS)
      texts.set(message.id, message)
  return [...texts.values()]
    .toSorted((a, b) => a.timestamp - b.timestamp)
    .slice(-MOST_TEXTS)
    .map((message) => ({
      message: { ...message, sessionId, status: 'pending' },
      posts: [],
      parts: splitMailText(message.body, false).chunks,
      sessions: [sessionId],
    }))
}
