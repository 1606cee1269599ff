import { missingForPost } from '#messaging/identity/mailGas.ts'
import type { Mailer } from '#messaging/Mailer.ts'

import { nextPostBytes } from './sealNextPart.ts'

/** What the mail key lacks for the first refused text to the contact; nothing or less when that isn't why. */
export async function missingForRefused(mailer: Mailer, contactKey: string): Promise<bigint> {
  const threads = await mailer.stores.loadMailThreads(mailer.accountId)
  const waiting = threads.filter((thread) => thread.contactKey === contactKey).flatMap(({ outbox }) => outbox)
  const refused = waiting.find(({ message }) => message.status === 'failed')
  return refused ? missingForPost(mailer, await nextPostBytes(mailer, refused)) : 0n
}
