import { findUpgradeAt } from '#chains/mail/findMailUpgrade.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError, isUserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { resolveMailContact } from '#messaging/contacts/resolveMailContact.ts'
import { saveContactAs } from '#messaging/contacts/savedContacts.ts'
import type { ScanPosition } from '#core/mail/mailCursors.ts'
import { earlierPosition } from '#messaging/core/scanPlan.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, mailLock, withMailRecords } from '#messaging/Mailer.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import type { MailRequest } from '#messaging/mailRecords.ts'
import { conversationWith } from '#messaging/mailThreads.ts'
import { t } from '#messaging/texts.ts'

import { threadOfHello } from './receiveHello.ts'
import { storeReceivedHello } from './storeReceived.ts'

/** Checks the sender and makes the request a thread. The next pass brings what they have written since. */
export async function acceptMailRequest(
  mailer: Mailer,
  sessionId: string,
  options?: { displayName?: string; takeNewKeys?: boolean },
): Promise<MailContact> {
  const { stores, accountId } = mailer
  const request = await findRequest(mailer, sessionId)
  if (!request) throw new UserError(t('requestGone'))
  const { contact: sender, session } = await verifiedSender(mailer, request)
  const contact = await saveContactAs(mailer, sender, options)
  // No pass may run: it would open the newest messages first, and then move the cursors on again.
  await withLock(mailLock(mailer, 'pass'), () =>
    withMailRecords(mailer, async () => {
      // Another tab, or a try that was cut short, may have made the thread, and its session may have moved on.
      if (!(await stores.findMailThread(accountId, sessionId))) {
        await rewind(mailer, request.since)
        const isOld = request.isOld || (await mayBeAwaited(mailer, contact))
        const thread = await threadOfHello(mailer, { ...request, isOld }, session, contact.key)
        await storeReceivedHello(mailer, thread, request.body, request.sentAt)
      }
      await stores.removeMailRequest(accountId, sessionId)
    }),
  )
  announceMailActivity()
  return contact
}

/** Other devices of the contact may talk to one of this wallet that is gone. They can read a hello of this one. */
async function mayBeAwaited({ stores, accountId }: Mailer, { key }: MailContact): Promise<boolean> {
  const isFirstDevice = (await stores.loadMailFirstBlock(accountId)) === 0n
  return !isFirstDevice && conversationWith(await stores.loadMailThreads(accountId), key).length === 0
}

/** Blocks its sender only if they have signed it: anybody can write a hello under another's name. */
export async function ignoreMailRequest(mailer: Mailer, sessionId: string): Promise<MailContact | undefined> {
  const { stores, accountId } = mailer
  const request = await findRequest(mailer, sessionId)
  if (!request) return undefined
  const sender = await verifiedSender(mailer, request).catch((error: unknown) => {
    // No answer says nothing about the signature, and a session that is dropped can't be let in again.
    if (!isUserError(error) || error.code === 'nodes-disagree') throw error
    return undefined
  })
  await withMailRecords(mailer, async () => {
    const known = sender && (await stores.findMailContact(accountId, sender.contact.key))
    if (sender)
      await stores.saveMailContact(accountId, { ...(known ?? sender.contact), blockedAt: request.since })
    else await stores.ignoreMailSender(accountId, request.sessionId)
    await stores.removeMailRequest(accountId, sessionId)
  })
  announceMailActivity()
  return sender?.contact
}

/** The saved contact who has signed the request. Their name may stand on it. */
export async function requestFrom(
  { keyring, accountId }: Mailer,
  { session, senderMailAddress, senderBundleHash, generation }: MailRequest,
  contacts: readonly MailContact[],
): Promise<MailContact | undefined> {
  const claimed = contacts.find(({ key }) => key === senderMailAddress)
  const keys = generation === 1 ? claimed : claimed?.upgrade
  if (keys?.bundleHash !== senderBundleHash) return undefined
  return (await keyring.mailVerifySession(accountId, session, keys.bundle)) ? claimed : undefined
}

/** The next pass brings what they have written since. */
export async function letMailSenderIn(mailer: Mailer, contactKey: string): Promise<void> {
  const { stores, accountId } = mailer
  const blocked = await stores.findMailContact(accountId, contactKey)
  if (!blocked?.blockedAt) return
  await withLock(mailLock(mailer, 'pass'), () =>
    withMailRecords(mailer, async () => {
      const contact = await stores.findMailContact(accountId, contactKey)
      if (!contact) return
      if (contact.blockedAt) await rewind(mailer, contact.blockedAt)
      await stores.saveMailContact(accountId, { ...contact, blockedAt: undefined })
    }),
  )
  announceMailActivity()
}

async function findRequest({ stores, accountId }: Mailer, sessionId: string) {
  return (await stores.loadMailRequests(accountId)).find((one) => one.sessionId === sessionId.toLowerCase())
}

/** Who has signed the hello. Throws when it is nobody that the chain knows, or not the one whom it names. */
async function verifiedSender(
  mailer: Mailer,
  request: MailRequest,
): Promise<{ contact: MailContact; session: Hex }> {
  const { sender, bundle } = await checkedSender(mailer, request)
  const verified = await mailer.keyring.mailVerifySession(mailer.accountId, request.session, bundle)
  if (!verified) throw new UserError(t('badSignature'))
  return { contact: sender, session: verified.session }
}

/** The sender as the chain knows them, and their bundle that the hello named. */
async function checkedSender({ stores, accountId }: Mailer, request: MailRequest) {
  const { senderBundleHash, senderBundleBlock } = request
  const sender = await resolveMailContact(request.senderMailAddress)
  if (request.generation === 1) {
    if (sender.bundleHash !== senderBundleHash) throw new UserError(t('keysChanged'))
    return { sender, bundle: sender.bundle }
  }
  const saved = (await stores.findMailContact(accountId, sender.key))?.upgrade
  if (saved && saved.bundleHash !== senderBundleHash) throw new UserError(t('otherUpgrade'))
  const upgrade =
    saved ?? (await findUpgradeAt(sender.mailAddress, sender.bundle, senderBundleBlock, senderBundleHash))
  if (!upgrade) throw new UserError(t('upgradeNotFound'))
  return { sender: { ...sender, upgrade, upgradeCheckedAt: Date.now() }, bundle: upgrade.bundle }
}

async function rewind({ stores, accountId }: Mailer, since: ScanPosition): Promise<void> {
  const { day, cursors } = earlierPosition(since, {
    day: (await stores.loadMailScanDay(accountId)) ?? since.day,
    cursors: await stores.loadMailCursors(accountId),
  })
  await stores.saveMailScanDay(accountId, day)
  await stores.saveMailCursors(accountId, cursors)
}
