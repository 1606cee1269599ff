import { nameOf } from '#app/contacts/people.ts'
import { readPeople } from '#chains/people/readPeople.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { listMailThreads, threadMessages } from '#messaging/mailThreads.ts'

/** Whose message has brought a vault's id or card. The first counts: anybody can repeat it. */
export async function whoToldOf(mailer: Mailer, vaultId: string): Promise<string | undefined> {
  const [people, threads] = await Promise.all([
    // Without those who are blocked.
    readPeople(mailer.keyring, [mailer.accountId]),
    listMailThreads(mailer),
  ])
  const told = threads.map(async ({ sessionId, contactKey }) => {
    const messages = await threadMessages(mailer, sessionId)
    const first = messages.find(
      ({ direction, body }) => direction === 'in' && body.toLowerCase().includes(vaultId),
    )
    const name = nameOf(contactKey, people)
    return first && name ? [{ at: first.timestamp, name }] : []
  })
  return (await Promise.all(told)).flat().toSorted((one, other) => one.at - other.at)[0]?.name
}
