import { findUpgradeAt } from '#chains/mail/findMailUpgrade.ts'
import { parseMailChunk } from '#core/mail/mailChunks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import type { MailRequest } from '#messaging/mailRecords.ts'
import { currentThreadOf, newThread, previewOf } from '#messaging/mailThreads.ts'

import { bodyText, storeReceivedHello } from './storeReceived.ts'

/** A hello becomes a request, unless it moves a known conversation to stronger keys. The caller holds the records. */
export async function receiveHello(
  mailer: Mailer,
  { rotation, since }: Pick<MailRequest, 'rotation' | 'since'>,
  payload: Hex,
  blockPayloads: readonly Hex[],
): Promise<'request' | 'message' | 'part' | undefined> {
  const { keyring, stores, accountId } = mailer
  const hello = await keyring.mailOpenHello(accountId, rotation, payload, blockPayloads)
  if (!hello) return undefined
  const { sessionId, session, senderMailAddress, senderBundleHash, generation } = hello
  if ((await stores.loadIgnoredMailSenders(accountId)).includes(senderBundleHash)) return undefined
  const known = [...(await stores.loadMailThreads(accountId)), ...(await stores.loadMailRequests(accountId))]
  if (known.some((one) => one.sessionId === sessionId)) return undefined
  const body = bodyText(hello.body)
  const request: MailRequest = {
    sessionId,
    session,
    rotation,
    senderMailAddress,
    senderBundleHash,
    senderBundleBlock: BigInt(hello.senderBundleBlock),
    preview: previewOf(parseMailChunk(body).text),
    body,
    sentAt: hello.timestamp,
    timestamp: Date.now(),
    generation,
    since,
  }
  const adopted = generation === 2 && (await adoptUpgradedHello(mailer, request).catch(() => undefined))
  if (adopted) return storeReceivedHello(mailer, adopted, body, hello.timestamp)
  await stores.addMailRequest(accountId, request)
  return 'request'
}

/** The thread that supersedes the contact's present one, if the hello is signed by the contact's upgraded keys. */
async function adoptUpgradedHello(mailer: Mailer, hello: MailRequest) {
  const { keyring, stores, accountId } = mailer
  const contact = await stores.findMailContact(accountId, hello.senderMailAddress)
  const current = contact && currentThreadOf(await stores.loadMailThreads(accountId), contact.key)
  if (!contact || !current) return undefined
  const upgrade =
    contact.upgrade ??
    (await findUpgradeAt(
      contact.mailAddress,
      contact.bundle,
      hello.senderBundleBlock,
      hello.senderBundleHash,
    ))
  if (upgrade?.bundleHash !== hello.senderBundleHash) return undefined
  const verified = await keyring.mailVerifySession(accountId, hello.session, upgrade.bundle)
  if (!verified) return undefined
  await stores.saveMailContact(accountId, { ...contact, upgrade, upgradeCheckedAt: Date.now() })
  return newThread(
    mailer,
    { session: verified.session, contactKey: contact.key, rotation: hello.rotation },
    current,
  )
}
