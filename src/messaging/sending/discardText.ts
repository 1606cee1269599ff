import { UserError } from '#lib/UserError.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, withMailRecords } from '#messaging/Mailer.ts'
import type { MailMessage, MailThread, OutgoingText } from '#messaging/mailRecords.ts'
import { t } from '#messaging/texts.ts'

/** The newest text of a conversation that can still be taken back. */
export async function discardableText(
  { stores, accountId }: Mailer,
  contactKey: string,
): Promise<MailMessage | undefined> {
  const threads = await stores.loadMailThreads(accountId)
  const waiting = threads.filter((thread) => thread.contactKey === contactKey).flatMap(({ outbox }) => outbox)
  return waiting
    .filter((text) => !text.isDiscarded && wayToDiscard(threads, text))
    .map(({ message }) => message)
    .toSorted((a, b) => b.timestamp - a.timestamp)[0]
}

/** Takes a waiting text back. Throws when it is on its way. */
export async function discardText(mailer: Mailer, { id, sessionId }: MailMessage): Promise<void> {
  const { stores, accountId } = mailer
  await withMailRecords(mailer, async () => {
    const threads = await stores.loadMailThreads(accountId)
    const home = threads.find((thread) => thread.sessionId === sessionId)
    const text = home?.outbox.find(({ message }) => message.id === id)
    const way = text && wayToDiscard(threads, text)
    if (!text || !way) throw new UserError(t('onItsWay'))
    const left = way === 'finish' ? [{ ...text, parts: [], isDiscarded: true }] : []
    const outboxOf = ({ outbox }: MailThread) =>
      outbox.flatMap((one) => (one.message.id === id ? left : [one]))
    const sealed = way === 'unseal' ? (text.sealed ?? []) : []
    await stores.changeMailThreads(accountId, (all) =>
      all.map((thread) => {
        const session = sealed.find((one) => one.sessionId === thread.sessionId)?.before ?? thread.session
        return { ...thread, session, ...(thread.sessionId === sessionId && { outbox: outboxOf(thread) }) }
      }),
    )
  })
  announceMailActivity()
}

/**
 * "unseal" takes back an envelope that was never signed. Else it has to be posted: without the parts after it nobody
 * sees the text ("finish"), unless it is a hello.
 */
function wayToDiscard(
  threads: readonly MailThread[],
  { posts, parts = [], opensSession, signed, sealed }: OutgoingText,
): 'drop' | 'unseal' | 'finish' | undefined {
  if (posts.length === 0) return 'drop'
  const isUntouched = sealed?.every(({ sessionId, after }) =>
    threads.some((thread) => thread.sessionId === sessionId && thread.session === after),
  )
  if (!signed && isUntouched) return 'unseal'
  return parts.length > 0 && !opensSession ? 'finish' : undefined
}
