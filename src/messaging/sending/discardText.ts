import { UserError } from '#lib/UserError.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, withMailRecords } from '#messaging/Mailer.ts'
import type { MailMessage, OutgoingText } from '#messaging/mailRecords.ts'
import { t } from '#messaging/texts.ts'

/**
 * Whether it can still be stopped. A sealed envelope has to be posted, since the session has moved on with it; without the
 * parts after it, nobody is shown anything of the text. A hello would be shown.
 */
const isStoppable = ({ posts, parts = [], opensSession }: OutgoingText): boolean =>
  posts.length === 0 || (parts.length > 0 && !opensSession)

/** Takes a waiting text back. Throws when it is on its way. */
export async function discardText(mailer: Mailer, { id, sessionId }: MailMessage): Promise<void> {
  const { stores, accountId } = mailer
  await withMailRecords(mailer, async () => {
    const thread = await stores.findMailThread(accountId, sessionId)
    const text = thread?.outbox.find(({ message }) => message.id === id)
    if (!thread || !text || !isStoppable(text)) throw new UserError(t('onItsWay'))
    const outbox = thread.outbox.flatMap((one) => {
      if (one !== text) return [one]
      return text.posts.length > 0 ? [{ ...text, parts: [], isDiscarded: true }] : []
    })
    await stores.patchMailThread(accountId, sessionId, { outbox })
  })
  announceMailActivity()
}
