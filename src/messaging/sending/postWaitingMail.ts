// One envelope at a time, each only after the one before it is in a block. One that lands twice opens once; one that is
// overtaken by a ratchet step would be lost.

import { UserError } from '#lib/UserError.ts'
import { withLock, withLockIfFree } from '#lib/withLock.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { missingForPost } from '#messaging/identity/mailGas.ts'
import { type Mailer, mailLock, withMailRecords } from '#messaging/Mailer.ts'
import type { MailMessage, OutgoingText } from '#messaging/mailRecords.ts'
import { t } from '#messaging/texts.ts'

import { postNextEnvelope } from './postNextEnvelope.ts'
import { nextPostBytes, sealNextPart } from './sealNextPart.ts'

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
 * People are served in turns, one envelope each, so that nobody's long or refused text holds up the others. Resolves
 * with the first refusal.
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

async function postOne(mailer: Mailer, waiting: Waiting): Promise<'landed' | 'unknown' | Error> {
  const contact = await mailer.stores.findMailContact(mailer.accountId, waiting.contactKey)
  if (!contact) return new UserError(t('noVerifiedKeys'))
  const text = await sealedText(mailer, waiting.text)
  if (!text) return 'landed'
  if (text instanceof Error) {
    await setStatus(mailer, waiting.text, 'failed')
    return text
  }
  let isGone = false
  const outcome = await postNextEnvelope(mailer, text, contact.bundle, async (signed) => {
    isGone = !(await changeWaiting(mailer, text.message, { signed, reverted: false }))
    if (isGone) throw new Error('The text was discarded.')
  })
  if (isGone) return 'landed'
  if (!outcome) return 'unknown'
  if (outcome.is === 'done') {
    const { txHash } = text.message
    const first = txHash === null && { txHash: outcome.hash, block: outcome.receipt.blockNumber }
    await landed(mailer, { ...text.message, ...first })
    return 'landed'
  }
  const spent = outcome.is === 'reverted' && { signed: undefined, reverted: true }
  await setStatus(mailer, text, outcome.is === 'unsure' ? 'pending' : 'failed', spent)
  return outcome.is === 'unsure' ? 'unknown' : outcome.error
}

/** Nothing is sealed or signed before it can be paid for: until then the person can take the text back. */
async function sealedText(mailer: Mailer, text: OutgoingText): Promise<OutgoingText | undefined | Error> {
  if (text.signed) return text
  try {
    if ((await missingForPost(mailer, await nextPostBytes(mailer, text))) > 0n)
      return new UserError(t('outOfGas'))
  } catch (error) {
    return error instanceof Error ? error : new Error('The mail key’s balance is unknown', { cause: error })
  }
  return text.posts.length > 0 ? text : sealNextPart(mailer, text.message)
}

async function setStatus(
  mailer: Mailer,
  { message }: OutgoingText,
  status: MailMessage['status'],
  spent: Partial<OutgoingText> | false = false,
): Promise<void> {
  if (status === message.status && !spent) return
  await changeWaiting(mailer, message, { message: { ...message, status }, ...spent })
  announceMailActivity()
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

/** The text's first post is in a block. It is stored as posted before it leaves the outbox, so it is never in neither. */
async function landed(mailer: Mailer, message: MailMessage): Promise<void> {
  const { stores, accountId } = mailer
  await changeOutbox(mailer, message, async (text) => {
    const rest = { ...text, posts: text.posts.slice(1), signed: undefined, sealed: undefined }
    if (rest.posts.length + (rest.parts ?? []).length > 0)
      return { ...rest, message: { ...message, status: 'pending' } }
    if (!text.isDiscarded)
      await stores.mergeMailMessages(accountId, message.sessionId, [{ ...message, status: 'posted' }])
    return undefined
  })
  announceMailActivity()
}

const changeWaiting = (mailer: Mailer, message: MailMessage, fields: Partial<OutgoingText>) =>
  changeOutbox(mailer, message, (text) => ({ ...text, ...fields }))

/** Undefined takes the text out of the outbox. False when it is there no more. */
function changeOutbox(
  mailer: Mailer,
  { id, sessionId }: MailMessage,
  change: (text: OutgoingText) => Promise<OutgoingText | undefined> | OutgoingText,
): Promise<boolean> {
  const { stores, accountId } = mailer
  return withMailRecords(mailer, async () => {
    const thread = await stores.findMailThread(accountId, sessionId)
    if (!thread) throw new UserError(t('threadGone'))
    const text = thread.outbox.find(({ message }) => message.id === id)
    if (!text) return false
    const changed = await change(text)
    const outbox = thread.outbox.flatMap((one) => (one === text ? (changed ?? []) : one))
    await stores.patchMailThread(accountId, sessionId, { outbox })
    return true
  })
}
