import { onTestFinished, vi } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'
import { resolveMailContact } from '#messaging/contacts/resolveMailContact.ts'
import { saveContactAs } from '#messaging/contacts/savedContacts.ts'
import { mailIdentityStatus, publishMailKeys } from '#messaging/identity/mailIdentity.ts'
import { type Mailer, createMailer } from '#messaging/Mailer.ts'
import { listMailThreads, threadMessages } from '#messaging/mailThreads.ts'
import { acceptMailRequest } from '#messaging/receiving/mailRequests.ts'
import { scanMail } from '#messaging/receiving/scanMail.ts'
import { postWaitingMail } from '#messaging/sending/postWaitingMail.ts'
import { sendMail } from '#messaging/sending/sendMail.ts'
import type { World } from '#world/world.ts'

export interface Person extends Mailer {
  /** The mail address in lower case. */
  readonly key: string
}

export const DAY_MS = 86_400_000
const keyring = await fakeKeyring()
let rotation = 0

/** Two accounts with fresh stores and published identities that no other test has used. Ann has Bob as a contact. */
export async function twoWallets(world: World, origin: string): Promise<{ ann: Person; bob: Person }> {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2030, 0, 1, 12) })
  onTestFinished(() => void vi.useRealTimers())
  await deleteKvDatabase()
  // The node is never behind the page's clock.
  if (rotation === 0) await world.advance(10 * 365 * DAY_MS)
  rotation += 10
  await useSettingsStore.getState().update({
    rpcOverrides: { monad: `${origin}/x/monad-1` },
    mail: { ...DEFAULT_SETTINGS.mail, rotation },
  })
  const [ann, bob] = [await publish(world, 'hd:w1:0'), await publish(world, 'hd:w1:1')]
  await saveContactAs(ann, await resolveMailContact(bob.key))
  return { ann, bob }
}

export async function publish(world: World, accountId: string): Promise<Person> {
  // No waiting for receipts: the clock stands still, and a later look finds them.
  const mailer = createMailer(accountId, keyring, 0)
  const { mailAddress } = await mailIdentityStatus(mailer)
  await world.fund('monad', mailAddress, '50')
  await publishMailKeys(mailer)
  await scanMail(mailer)
  return { ...mailer, key: mailAddress.toLowerCase() }
}

/** Sends, and goes on until it is on chain. */
export async function say(from: Mailer, to: Person, text: string): Promise<void> {
  await (
    await sendMail(from, to.key, text)
  ).posting
  await emptyOutbox(from)
}

export async function emptyOutbox(mailer: Mailer): Promise<void> {
  const isEmpty = async () => {
    await postWaitingMail(mailer)
    return (await mailer.stores.loadMailThreads(mailer.accountId)).every(({ outbox }) => outbox.length === 0)
  }
  for (let tries = 0; !(await isEmpty()); tries++)
    if (tries === 200) throw new Error('The outbox stays full.')
}

export async function acceptAll(mailer: Mailer): Promise<void> {
  for (const { sessionId } of await mailer.stores.loadMailRequests(mailer.accountId))
    await acceptMailRequest(mailer, sessionId)
}

/** Reads and accepts all that there is. */
export async function catchUp(mailer: Mailer): Promise<void> {
  await scanMail(mailer)
  await acceptAll(mailer)
  await scanMail(mailer)
}

/** The texts of the newest conversation, as the screen orders them. */
export async function textsOf(mailer: Mailer, direction?: 'in' | 'out'): Promise<string[]> {
  const [thread] = await listMailThreads(mailer)
  const messages = thread ? await threadMessages(mailer, thread.sessionId) : []
  return messages.filter((one) => !direction || one.direction === direction).map(({ body }) => body)
}

/** The same wallet on another device, which has found its keys published and looked for mail once. */
export async function otherDevice({ accountId, key, keyring: own }: Person, name: string): Promise<Person> {
  const id = `${accountId}@${name}`
  const call = (method: unknown, all: object) =>
    typeof method === 'function'
      ? (account: unknown, ...rest: unknown[]) =>
          Reflect.apply(method, all, [account === id ? accountId : account, ...rest])
      : method
  const mailer = createMailer(
    id,
    new Proxy(own, { get: (all, method) => call(Reflect.get(all, method), all) as never }),
    0,
  )
  await mailIdentityStatus(mailer)
  await scanMail(mailer)
  return { ...mailer, key }
}
