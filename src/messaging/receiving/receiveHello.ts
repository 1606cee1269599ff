/*
 * Opens a payload as a hello, which starts a new session, and decides whether it joins a known
 * conversation or waits as a request. The request record is built before that choice because both
 * outcomes need it: adoption checks the keys it names, and without adoption it is stored for a
 * later decision. Accepting a stored request makes its thread through the same function as
 * adoption does.
 */
import { findUpgradeAt } from '#chains/mail/findMailUpgrade.ts'
import { parsePartMarker } from '#core/mail/partMarkers.ts'
import type { OpenedMailHello } from '#keyring/protocol/mail.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import type { MailRequest, MailThread } from '#messaging/mailRecords.ts'
import { currentThreadOf, newThread, previewOf } from '#messaging/mailThreads.ts'
import { missedTexts } from '#messaging/sending/missedTexts.ts'

import { bodyText, storeReceivedHello } from './storeReceived.ts'

/** It becomes a request, unless it is from a contact's other device or stronger keys. The caller holds the records. */
export async function receiveHello(
  mailer: Mailer,
  { rotation, since, isOld }: Pick<MailRequest, 'rotation' | 'since' | 'isOld'>,
  payload: Hex,
  blockPayloads: readonly Hex[],
): Promise<'request' | 'message' | 'part' | undefined> {
  const { keyring, stores, accountId } = mailer
  const hello = await keyring.mailOpenHello(accountId, rotation, payload, blockPayloads)
  if (!hello) return undefined
  const { sessionId, session, senderMailAddress, senderBundleHash, generation } = hello
  if (await isIgnored(mailer, hello)) return undefined
  const known = [...(await stores.loadMailThreads(accountId)), ...(await stores.loadMailRequests(accountId))]
  // Requests count as well as threads, so reading a block again adds neither a second time.
  if (known.some((one) => one.sessionId === sessionId)) return undefined
  const body = bodyText(hello.body)
  const request: MailRequest = {
    sessionId,
    session,
    rotation,
    senderMailAddress,
    senderBundleHash,
    senderBundleBlock: BigInt(hello.senderBundleBlock),
    preview: previewOf(parsePartMarker(body).text),
    body,
    sentAt: hello.timestamp,
    timestamp: Date.now(),
    generation,
    isOld,
    since,
  }
  // A failure here, such as a chain lookup that throws, leaves the hello as a request and doesn't
  // stop the pass.
  const adopted = await adoptUpgradedHello(mailer, request).catch(() => undefined)
  if (adopted) return storeReceivedHello(mailer, adopted, body, hello.timestamp)
  await stores.addMailRequest(accountId, request)
  return 'request'
}

async function isIgnored(
  { stores, accountId }: Mailer,
  { sessionId, senderMailAddress }: OpenedMailHello,
): Promise<boolean> {
  // The address is only claimed so far; no signature has been checked.
  const claimed = await stores.findMailContact(accountId, senderMailAddress)
  if (claimed?.blockedAt !== undefined) return true
  // Senders who couldn't be verified are ignored by session, not by address.
  return (await stores.loadIgnoredMailSenders(accountId)).includes(sessionId)
}

/** A further thread of the conversation, if the hello is signed by the contact's saved or upgraded keys. */
async function adoptUpgradedHello(mailer: Mailer, hello: MailRequest): Promise<MailThread | undefined> {
  const { keyring, stores, accountId } = mailer
  const contact = await stores.findMailContact(accountId, hello.senderMailAddress)
  const isKnown = contact && currentThreadOf(await stores.loadMailThreads(accountId), contact.key)
  if (!contact || !isKnown) return undefined
  const upgrade = hello.generation === 2 ? await upgradeOf(contact, hello) : null
  const keys = hello.generation === 2 ? upgrade : contact
  // Also ends here when no upgrade was found, as the hash is then undefined.
  if (keys?.bundleHash !== hello.senderBundleHash) return undefined
  const verified = await keyring.mailVerifySession(accountId, hello.session, keys.bundle)
  if (!verified) return undefined
  // Saved only once the signature holds. For generation 1 the upgrade is null and the contact
  // stays as it is.
  if (upgrade) await stores.saveMailContact(accountId, { ...contact, upgrade, upgradeCheckedAt: Date.now() })
  return threadOfHello(mailer, hello, verified.session, contact.key)
}

/**
 * A saved upgrade wins without asking the chain; if the hello names another, the hash comparison
 * in the caller turns it down.
 */
const upgradeOf = async (
  { upgrade, mailAddress, bundle }: MailContact,
  { senderBundleBlock, senderBundleHash }: MailRequest,
) => upgrade ?? (await findUpgradeAt(mailAddress, bundle, senderBundleBlock, senderBundleHash))

export async function threadOfHello(
  mailer: Mailer,
  { sessionId, rotation, isOld }: MailRequest,
  session: Hex,
  contactKey: string,
): Promise<MailThread> {
  const thread = await newThread(mailer, { sessionId, session, contactKey, rotation })
  // With a first block of 100, a hello in block 100 is old and gets no missed texts queued, while
  // one in block 101 does.
  return isOld ? { ...thread, isOld } : { ...thread, outbox: await missedTexts(mailer, thread) }
}
