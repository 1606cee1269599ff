// Empties the outbox, one envelope at a time and each only after the one before it is in a block. An envelope that lands
// twice costs gas and opens once; one that never lands, or is overtaken by a ratchet step, would be lost.

import { UserError } from '#lib/UserError.ts'
import { withLock, withLockIfFree } from '#lib/withLock.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, mailLock, withMailRecords } from '#messaging/Mailer.ts'
import type { MailMessage, OutgoingText } from '#messaging/mailRecords.ts'
import { t } from '#messaging/texts.ts'

import { postNextEnvelope } from './postNextEnvelope.ts'
import { sealNextPart } from './sealNextPart.ts'

/** Resolves with the error that stopped it, if one did. Never rejects: what is not posted stays in the outbox. */
export function postWaitingMail(mailer: Mailer): Promise<unknown> {
  return withLock(mailLock(mailer, 'post'), () => postAll(mailer, true)).catch((error: unknown) => error)
}

/** The same for a tick, which doesn't queue up behind another poster and doesn't pay for a second revert. */
export async function resumeWaitingMail(mailer: Mailer): Promise<void> {
  const work = () => postAll(mailer, false)
  await withLockIfFree(mailLock(mailer, 'post'), work, () => undefined).catch(() => undefined)
}

/**
 * People are served in turns, one envelope each: neither a long text to one of them nor a refused one holds up the others.
 * Resolves with the first refusal.
 */
async function postAll(mailer: Mailer, isAsked: boolean): Promise<Error | undefined> {
  const turns = new Map<string, number>()
  let refusal: Error | undefined
  for (;;) {
    const next = await nextWaiting(mailer, turns)
    if (!next) return refusal
    const { contactKey } = next
    turns.set(contactKey, (turns.get(contactKey) ?? 0) + 1)
    if (next.text.reverted && !isAsked) {
      turns.set(contactKey, Infinity)
      continue
    }
    const outcome = await postOne(mailer, next)
    if (outcome === 'landed') continue
    // The mail key signs nothing else until it is known what became of this one.
    if (outcome === 'unknown') return refusal
    refusal ??= outcome
    turns.set(contactKey, Infinity)
  }
}

async function postOne(
  mailer: Mailer,
  { text: waiting, contactKey }: Waiting,
): Promise<'landed' | 'unknown' | Error> {
  const text = waiting.posts.length > 0 ? waiting : await sealNextPart(mailer, waiting.message)
  if (!text) return 'landed'
  const { message } = text
  const contact = await mailer.stores.findMailContact(mailer.accountId, contactKey)
  if (!contact) throw new UserError(t('noVerifiedKeys'))
  const outcome = await postNextEnvelope(mailer, text, contact.bundle, (signed) =>
    changeWaiting(mailer, message, { signed, reverted: false }),
  )
  if (!outcome) return 'unknown'
  if (outcome.is === 'done') {
    const first = message.txHash === null && { txHash: outcome.hash, block: outcome.receipt.blockNumber }
    await landed(mailer, { ...message, ...first }, text)
    return 'landed'
  }
  const status = outcome.is === 'unsure' ? 'pending' : 'failed'
  const spent = outcome.is === 'reverted' && { signed: undefined, reverted: true }
  if (status !== message.status || spent) {
    await changeWaiting(mailer, message, { message: { ...message, status }, ...spent })
    announceMailActivity()
  }
  return outcome.is === 'unsure' ? 'unknown' : outcome.error
}

interface Waiting {
  readonly text: OutgoingText
  readonly contactKey: string
}

/** A text whose transaction is out comes first, then whoever had the fewest turns, each with their oldest text. */
async function nextWaiting(
  { stores, accountId }: Mailer,
  turns: Map<string, number>,
): Promise<Waiting | undefined> {
  const turnsOf = ({ contactKey }: Waiting) => turns.get(contactKey) ?? 0
  const heads = (await stores.loadMailThreads(accountId)).flatMap(({ outbox: [text], contactKey }) =>
    text ? [{ text, contactKey }] : [],
  )
  // Threads are stored newest first, and of two texts of one moment that on the older session is the older.
  const oldestFirst = heads
    .toReversed()
    .filter((head) => turnsOf(head) < Infinity)
    .toSorted((a, b) => turnsOf(a) - turnsOf(b) || a.text.message.timestamp - b.text.message.timestamp)
  return oldestFirst.find(({ text }) => text.signed) ?? oldestFirst[0]
}

async function landed(
  mailer: Mailer,
  message: MailMessage,
  { posts: [, ...posts], parts = [] }: OutgoingText,
): Promise<void> {
  if (posts.length + parts.length > 0) {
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
