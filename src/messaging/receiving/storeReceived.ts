import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { reassembleParts } from '#messaging/core/reassembleParts.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailMessage, MailThread } from '#messaging/mailRecords.ts'
import { previewOf } from '#messaging/mailThreads.ts'

/** Bytes that are no UTF-8 become U+FFFD: a sender's junk must not fail the pass. */
export const bodyText = (body: Hex): string =>
  new TextDecoder('utf-8', { ignoreBOM: true }).decode(hexToBytes(body))

/**
 * Stores an opened body, and then the thread with its new session. In that order: after a crash between the two, the
 * envelope opens again and its message is known by its id.
 */
export async function storeReceived(
  { stores, accountId }: Mailer,
  thread: MailThread,
  body: string,
  sentAtSeconds: number,
  facts: Pick<MailMessage, 'id' | 'block' | 'ratchet' | 'bytes'>,
): Promise<'message' | 'part'> {
  const { sessionId } = thread
  const { pending, whole } = reassembleParts(thread.pending, body, Date.now())
  const touched = { ...thread, pending, lastMessageAt: Date.now() }
  if (whole === null) {
    await stores.saveMailThread(accountId, touched)
    return 'part'
  }
  const timestamp = shownTime(thread, sentAtSeconds)
  await stores.mergeMailMessages(accountId, sessionId, [
    { ...facts, sessionId, direction: 'in', body: whole, timestamp, txHash: null, status: 'posted' },
  ])
  const news = { lastReceivedAt: timestamp, unread: thread.unread + 1, preview: previewOf(whole) }
  await stores.saveMailThread(accountId, { ...touched, ...news })
  return 'message'
}

export function storeReceivedHello(mailer: Mailer, thread: MailThread, body: string, sentAtSeconds: number) {
  const facts = { id: `in-hello-${thread.sessionId.slice(2, 10)}`, block: null, ratchet: false, bytes: 0 }
  return storeReceived(mailer, thread, body, sentAtSeconds, facts)
}

/**
 * Messages are sorted by this. The sender's clock is believed as far as it keeps their texts in order and out of the
 * future; it has whole seconds, and within one an answer comes after its question.
 */
function shownTime({ lastMessageAt, lastReceivedAt }: MailThread, sentAtSeconds: number): number {
  const isSameSecond = Math.floor(lastMessageAt / 1000) === sentAtSeconds
  const claimed = isSameSecond ? lastMessageAt + 1 : sentAtSeconds * 1000
  return Math.max(Math.min(claimed, Date.now()), lastReceivedAt)
}
