import { mailContactLabel } from '#core/mail/mailLists.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { listMailThreads, threadMessages } from '#messaging/mailThreads.ts'

/** Whose message has brought a vault's id or card. The first counts: anybody can repeat it. */
export async function whoToldOf(mailer: Mailer, vaultId: string): Promise<string | undefined> {
  const [contacts, threads] = await Promise.all([
    mailer.stores.loadMailContacts(mailer.accountId),
    listMailThreads(mailer),
  ])
  const told = threads.map(async ({ sessionId, contactKey }) => {
    const messages = await threadMessages(mailer, sessionId)
    const first = messages.find(
      ({ direction, body }) => direction === 'in' && body.toLowerCase().includes(vaultId),
    )
    const contact = contacts.find(({ key, blockedAt }) => key === contactKey && !blockedAt)
    return first && contact ? [{ at: first.timestamp, name: mailContactLabel(contact) }] : []
  })
  return (await Promise.all(told)).flat().toSorted((one, other) => one.at - other.at)[0]?.name
}
