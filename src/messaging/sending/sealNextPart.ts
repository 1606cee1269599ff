import { size } from 'viem'

import { DAY_SECONDS } from '#core/mail/buckets.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { utf8ToHex } from '#lib/encoding/utf8Hex.ts'
import { type Mailer, nowSeconds, withMailRecords } from '#messaging/Mailer.ts'
import type { MailMessage, MailThread, OutgoingText } from '#messaging/mailRecords.ts'
import { sessionFields, threadsToWrite } from '#messaging/mailThreads.ts'

/** How large a part's envelope is. */
export const PART_BYTES = 300
/** How large the keys in a ratchet step are, by generation. */
const RATCHET_BYTES = { 1: 3200, 2: 9900 } as const

/** For every session that it goes to, in one write with those sessions. Nothing when it was discarded meanwhile. */
export function sealNextPart(
  mailer: Mailer,
  { id, sessionId }: MailMessage,
): Promise<OutgoingText | undefined> {
  const { stores, keyring, accountId } = mailer
  return withMailRecords(mailer, async () => {
    const threads = await stores.loadMailThreads(accountId)
    const home = threads.find((thread) => thread.sessionId === sessionId)
    const text = home?.outbox.find(({ message }) => message.id === id)
    const [part, ...parts] = text?.parts ?? []
    if (!home || !text || part === undefined) return undefined
    const sessions = text.sessions ?? sessionsFor(threads, home)
    const payloads: Hex[] = []
    const sealed = new Map<string, MailThread>()
    const { sentAt } = text.message
    let { ratchet } = text.message
    for (const thread of threads.filter((one) => sessions.includes(one.sessionId))) {
      const { envelope, session, ratcheted } = await keyring.mailSealMessage(
        accountId,
        thread.session,
        sentAt,
        utf8ToHex(part),
      )
      payloads.push(envelope)
      sealed.set(thread.sessionId, { ...thread, ...(await sessionFields(mailer, session)) })
      ratchet ||= ratcheted
    }
    supersedeSpares(sealed)
    const next = {
      ...text,
      message: { ...text.message, ratchet },
      posts: [payloads],
      parts,
      sessions,
      sealed: threads.flatMap((thread) => {
        const after = sealed.get(thread.sessionId)?.session
        return after ? [{ sessionId: thread.sessionId, before: thread.session, after }] : []
      }),
    }
    await stores.changeMailThreads(accountId, (all) =>
      all
        .map((thread) => sealed.get(thread.sessionId) ?? thread)
        .map((thread) =>
          thread.sessionId === sessionId
            ? { ...thread, outbox: thread.outbox.map((one) => (one.message.id === id ? next : one)) }
            : thread,
        ),
    )
    return next
  })
}

/** What the next post takes in all; until it is sealed, with the new keys of a ratchet step that is due. */
export async function nextPostBytes(
  mailer: Mailer,
  { message, posts: [sealed], sessions }: OutgoingText,
): Promise<number> {
  if (sealed) return sealed.reduce((sum, payload) => sum + size(payload), 0)
  const threads = await mailer.stores.loadMailThreads(mailer.accountId)
  const home = threads.find(({ sessionId }) => sessionId === message.sessionId)
  const ids = sessions ?? (home ? sessionsFor(threads, home) : [])
  const sizes = threads
    .filter(({ sessionId }) => ids.includes(sessionId))
    .map(async ({ session, generation }) => {
      const { turn, lastRatchetAt } = await mailer.keyring.mailSessionInfo(mailer.accountId, session)
      const isDue = turn === 'me' && nowSeconds() - lastRatchetAt >= DAY_SECONDS
      return PART_BYTES + (isDue ? RATCHET_BYTES[generation] : 0)
    })
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}

/** A session whose hello is not on chain yet would bring a message that nobody can open. */
function sessionsFor(threads: readonly MailThread[], home: MailThread): MailThread['sessionId'][] {
  const isKnown = ({ outbox }: MailThread) =>
    !outbox.some(({ opensSession, posts }) => opensSession && posts.length > 0)
  const known = threadsToWrite(threads, home.contactKey).filter(isKnown)
  return (known.length > 0 ? known : [home]).map(({ sessionId }) => sessionId)
}

function supersedeSpares(sealed: Map<string, MailThread>): void {
  const threads = [...sealed.values()]
  const spares = threads.filter(({ isSpare }) => isSpare)
  const heir = threads.find(({ isSpare }) => !isSpare)
  if (!heir || spares.length === 0) return
  const previous = [...spares.flatMap((spare) => [...spare.previous, spare.sessionId]), ...heir.previous]
  sealed.set(heir.sessionId, { ...heir, previous: [...new Set(previous)] })
}
