import { findUpgradeAt } from '#chains/mail/findMailUpgrade.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { resolveMailContact } from '#messaging/contacts/resolveMailContact.ts'
import { saveContactAs } from '#messaging/contacts/savedContacts.ts'
import { type ScanPosition, earlierPosition } from '#messaging/core/scanPlan.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, mailLock, withMailRecords } from '#messaging/Mailer.ts'
import type { MailContact, MailRequest } from '#messaging/mailRecords.ts'
import { t } from '#messaging/texts.ts'

import { threadOfHello } from './receiveHello.ts'
import { storeReceivedHello } from './storeReceived.ts'

/** Checks the sender and makes the request a thread. The next pass brings what they have written since. */
export async function acceptMailRequest(
  mailer: Mailer,
  sessionId: string,
  displayName?: string,
): Promise<MailContact> {
  const { keyring, stores, accountId } = mailer
  const request = await findRequest(mailer, sessionId)
  if (!request) throw new UserError(t('requestGone'))
  const { sender, bundle } = await checkedSender(mailer, request)
  const verified = await keyring.mailVerifySession(accountId, request.session, bundle)
  if (!verified) throw new UserError(t('badSignature'))
  const contact = await saveContactAs(mailer, sender, displayName)
  // No pass may run: it would open the newest messages first, and then move the cursors on again.
  await withLock(mailLock(mailer, 'pass'), () =>
    withMailRecords(mailer, async () => {
      // Another tab, or a try that was cut short, may have made the thread, and its session may have moved on.
      if (!(await stores.findMailThread(accountId, sessionId))) {
        await rewind(mailer, request.since)
        const thread = await threadOfHello(mailer, request, verified.session, contact.key)
        await storeReceivedHello(mailer, thread, request.body, request.sentAt)
      }
      await stores.removeMailRequest(accountId, sessionId)
    }),
  )
  announceMailActivity()
  return contact
}

/** Later hellos from the same keys are dropped. */
export async function ignoreMailRequest(mailer: Mailer, sessionId: string): Promise<void> {
  const { stores, accountId } = mailer
  const request = await findRequest(mailer, sessionId)
  if (request) await stores.ignoreMailSender(accountId, request.senderBundleHash)
  await stores.removeMailRequest(accountId, sessionId)
  announceMailActivity()
}

async function findRequest({ stores, accountId }: Mailer, sessionId: string) {
  return (await stores.loadMailRequests(accountId)).find((one) => one.sessionId === sessionId.toLowerCase())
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
