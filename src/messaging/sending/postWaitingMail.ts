// Empties the outbox, one envelope at a time and each only after the one before it is in a block. An envelope that lands
// twice costs gas and opens once; one that never lands, or is overtaken by a ratchet step, would be lost.

import { UserError } from '#lib/UserError.ts'
import { withLock, withLockIfFree } from '#lib/withLock.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, mailLock, withMailRecords } from '#messaging/Mailer.ts'
import type { MailMessage, OutgoingText } from '#messaging/mailRecords.ts'
import { t } from '#messaging/texts.ts'

import { postNextEnvelope } from './postNextEnvelope.ts'

/** Resolves with the error that stopped it, if one did. Never rejects: what is not posted stays in the outbox. */
export function postWaitingMail(mailer: Mailer): Promise<unknown> {
  return withLock(mailLock(mailer, 'post'), () => postAll(mailer, true)).catch((error: unknown) => error)
}

/** The same for a tick, which doesn't queue up behind another poster and doesn't pay for a second revert. */
export async function resumeWaitingMail(mailer: Mailer): Promise<void> {
  const work = () => postAll(mailer, false)
  await withLockIfFree(mailLock(mailer, 'post'), work, () => undefined).catch(() => undefined)
}

async function postAll(mailer: Mailer, isAsked: boolean): Promise<Error | undefined> {
  for (;;) {
    const next = await oldestWaiting(mailer)
    if (!next || (next.text.reverted && !isAsked)) return undefined
    const { text, contactKey } = next
    const { message } = text
    const contact = await mailer.stores.findMailContact(mailer.accountId, contactKey)
    if (!contact) throw new UserError(t('noVerifiedKeys'))
    const outcome = await postNextEnvelope(mailer, text, contact.bundle, (signed) =>
      changeWaiting(mailer, message, { signed, reverted: false }),
    )
    if (!outcome) return undefined
    if (outcome.is === 'done') {
      const first = message.txHash === null && { txHash: outcome.hash, block: outcome.receipt.blockNumber }
      await landed(mailer, { ...message, ...first }, text.posts.slice(1))
      continue
    }
    const status = outcome.is === 'unsure' ? 'pending' : 'failed'
    const spent = outcome.is === 'reverted' && { signed: undefined, reverted: true }
    if (status !== message.status || spent) {
      await changeWaiting(mailer, message, { message: { ...message, status }, ...spent })
      announceMailActivity()
    }
    return outcome.is === 'unsure' ? undefined : outcome.error
  }
}

/** A text whose transaction is out comes first: the mail key signs nothing else until its outcome is known. */
async function oldestWaiting({ stores, accountId }: Mailer) {
  const heads = (await stores.loadMailThreads(accountId)).flatMap(({ outbox: [text], contactKey }) =>
    text ? [{ text, contactKey }] : [],
  )
  // Threads are stored newest first, and of two texts of one moment that on the superseded session is the older.
  const oldestFirst = heads
    .toReversed()
    .toSorted((a, b) => a.text.message.timestamp - b.text.message.timestamp)
  return oldestFirst.find(({ text }) => text.signed) ?? oldestFirst[0]
}

async function landed(mailer: Mailer, message: MailMessage, posts: OutgoingText['posts']): Promise<void> {
  if (posts.length > 0) {
    const rest = { message: { ...message, status: 'pending' as const }, posts, signed: undefined }
    return changeWaiting(mailer, message, rest)
  }
  await mailer.stores.mergeMailMessages(mailer.accountId, message.sessionId, [
    { ...message, status: 'posted' },
  ])
  await changeWaiting(mailer, message, null)
  announceMailActivity()
}

/** Null takes the text out of the outbox. */
function changeWaiting(
  mailer: Mailer,
  { id, sessionId }: MailMessage,
  fields: Partial<OutgoingText> | null,
): Promise<void> {
  const { stores, accountId } = mailer
  return withMailRecords(mailer, async () => {
    const thread = await stores.findMailThread(accountId, sessionId)
    if (!thread) throw new UserError(t('threadGone'))
    const outbox = thread.outbox.flatMap((text) => {
      if (text.message.id !== id) return [text]
      return fields ? [{ ...text, ...fields }] : []
    })
    await stores.patchMailThread(accountId, sessionId, { outbox })
  })
}
