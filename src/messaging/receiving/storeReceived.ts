import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { reassembleParts } from '#messaging/core/reassembleParts.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailMessage, MailThread } from '#messaging/mailRecords.ts'
import { conversationWith, previewOf } from '#messaging/mailThreads.ts'

/** Bytes that are no UTF-8 become U+FFFD: a sender's junk must not fail the pass. */
export const bodyText = (body: Hex): string =>
  new TextDecoder('utf-8', { ignoreBOM: true }).decode(hexToBytes(body))

/** The body before the session: after a crash between the two, the envelope opens again, and its id is known. */
export async function storeReceived(
  mailer: Mailer,
  thread: MailThread,
  body: string,
  sentAt: number,
  facts: Pick<MailMessage, 'id' | 'block' | 'ratchet' | 'bytes'>,
): Promise<'message' | 'part'> {
  const { stores, accountId } = mailer
  const { sessionId } = thread
  const { pending, whole } = reassembleParts(thread.pending, body, Date.now())
  const touched = { ...thread, pending, lastMessageAt: Date.now() }
  const copy = whole === null ? undefined : await copyOf(mailer, thread, { ...facts, body: whole, sentAt })
  if (whole === null || copy) {
    const spare = copy && spareOf(copy, thread)
    if (spare && spare !== thread) await stores.patchMailThread(accountId, spare.sessionId, { isSpare: true })
    await stores.saveMailThread(accountId, spare === thread ? { ...touched, isSpare: true } : touched)
    return 'part'
  }
  const timestamp = shownTime(thread, sentAt)
  await stores.mergeMailMessages(accountId, sessionId, [
    { ...facts, sessionId, direction: 'in', body: whole, timestamp, txHash: null, status: 'posted', sentAt },
  ])
  const news = { lastReceivedAt: timestamp, unread: thread.unread + 1, preview: previewOf(whole) }
  await stores.saveMailThread(accountId, { ...touched, ...news })
  return 'message'
}

export function storeReceivedHello(mailer: Mailer, thread: MailThread, body: string, sentAt: number) {
  const facts = { id: `in-hello-${thread.sessionId.slice(2, 10)}`, block: null, ratchet: false, bytes: 0 }
  return storeReceived(mailer, thread, body, sentAt, facts)
}

/** The session on which the same text has come before: a device writes on all that it has with us. */
async function copyOf(
  { stores, accountId }: Mailer,
  { contactKey }: MailThread,
  { id, body, sentAt }: Pick<MailMessage, 'id' | 'body' | 'sentAt'>,
): Promise<MailThread | undefined> {
  for (const thread of conversationWith(await stores.loadMailThreads(accountId), contactKey)) {
    const messages = await stores.loadMailMessages(accountId, thread.sessionId)
    const isCopy = (one: MailMessage) =>
      one.direction === 'in' && one.sentAt === sentAt && one.body === body && one.id !== id
    if (messages.some(isCopy)) return thread
  }
  return undefined
}

/** Which of two sessions with one device need not be written on. */
function spareOf(earlier: MailThread, later: MailThread): MailThread | undefined {
  if (earlier.sessionId === later.sessionId) return undefined
  if ([earlier, later].some(({ isSpare, isOld }) => isSpare || isOld)) return undefined
  return earlier.generation < later.generation ? earlier : later
}

/**
 * Messages are sorted by this. The sender's clock is believed as far as it keeps their texts in order and out of the
 * future; it has whole seconds, and within one an answer comes after its question.
 */
function shownTime({ lastMessageAt, lastReceivedAt }: MailThread, sentAt: number): number {
  const isSameSecond = Math.floor(lastMessageAt / 1000) === sentAt
  const claimed = isSameSecond ? lastMessageAt + 1 : sentAt * 1000
  return Math.max(Math.min(claimed, Date.now()), lastReceivedAt)
}
