import { mailPostGasEstimate } from '#core/mail/mailGas.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { utf8ToHex } from '#lib/encoding/utf8Hex.ts'
import { UserError } from '#lib/UserError.ts'
import { checkContactUpgrade } from '#messaging/contacts/savedContacts.ts'
import { splitMailText } from '#messaging/core/splitMailText.ts'
import { MIN_SEND_GAS_WEI, maxFeePerGas } from '#messaging/identity/mailGas.ts'
import { type MailIdentityStatus, mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import { mailUpgradeStatus } from '#messaging/identity/mailUpgrade.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, nowSeconds, withMailRecords } from '#messaging/Mailer.ts'
import type { MailContact, MailMessage, MailThread } from '#messaging/mailRecords.ts'
import { currentThreadOf, newThread, previewOf, sessionFields } from '#messaging/mailThreads.ts'
import { t } from '#messaging/texts.ts'

import { postWaitingMail } from './postWaitingMail.ts'

/** A generation-2 hello with its companion. */
const UPGRADE_HELLO_BYTES = 26_603

export interface SentMail {
  readonly message: MailMessage
  /** Ends with the first try to post it, and with the error if that was refused. Never rejects. */
  readonly posting: Promise<unknown>
}

/** For whom a hello is sealed, and where its reader finds the sender's keys. */
interface HelloPlan {
  readonly bundle: Hex
  readonly myBlock: bigint
}

/**
 * Resolves once the text is sealed and stored. From then on it gets posted, after a reload too, and must not be sent
 * again. When it rejects, nothing is stored.
 */
export async function sendMail(mailer: Mailer, contactKey: string, typed: string): Promise<SentMail> {
  const { stores, accountId } = mailer
  const text = typed.trim()
  if (text === '') throw new UserError(t('nothingToSend'))
  const contact = await stores.findMailContact(accountId, contactKey)
  if (!contact) throw new UserError(t('noVerifiedKeys'))
  const identity = await mailIdentityStatus(mailer)
  if (identity.gasWei < MIN_SEND_GAS_WEI) throw new UserError(t('outOfGas'))
  const current = async () => currentThreadOf(await stores.loadMailThreads(accountId), contact.key)
  const plan = canUpgrade(await current(), identity)
    ? await upgradePlan(mailer, contact, identity.gasWei)
    : null

  const message = await withMailRecords(mailer, async () => {
    const thread = await current()
    const upgrade = canUpgrade(thread, identity) ? plan : null
    if (thread && !upgrade) return queueOnSession(mailer, thread, text)
    if (identity.publishedBlock === null) throw new UserError(t('publishFirst'))
    const hello = upgrade ?? { bundle: contact.bundle, myBlock: identity.publishedBlock }
    return queueFirstMessage(
      mailer,
      { contactKey: contact.key, rotation: identity.rotation },
      hello,
      text,
      thread,
    )
  })
  announceMailActivity()
  return { message, posting: postWaitingMail(mailer) }
}

/** From a later rotation the hello would come as a stranger's. */
function canUpgrade(thread: MailThread | undefined, { rotation }: MailIdentityStatus): boolean {
  return !thread || (thread.generation === 1 && thread.rotation === rotation)
}

/** Null unless both sides have stronger keys and the mail key can pay for the large hello. */
async function upgradePlan(mailer: Mailer, contact: MailContact, gasWei: bigint): Promise<HelloPlan | null> {
  try {
    const { block } = await mailUpgradeStatus(mailer)
    if (block === null) return null
    const upgrade = await checkContactUpgrade(mailer, contact)
    if (!upgrade) return null
    const needWei = (mailPostGasEstimate(UPGRADE_HELLO_BYTES) * (await maxFeePerGas()) * 3n) / 2n
    return gasWei < needWei ? null : { bundle: upgrade.bundle, myBlock: block }
  } catch {
    return null
  }
}

async function queueFirstMessage(
  mailer: Mailer,
  ends: Pick<MailThread, 'contactKey' | 'rotation'>,
  { bundle, myBlock }: HelloPlan,
  text: string,
  superseded: MailThread | undefined,
): Promise<MailMessage> {
  const { chunks, onChainBytes } = splitMailText(text, true)
  const [first = '', ...parts] = chunks
  const { session, envelope, companion } = await mailer.keyring.mailSealHello(
    mailer.accountId,
    ends.rotation,
    bundle,
    String(myBlock),
    nowSeconds(),
    utf8ToHex(first),
  )
  const thread = await newThread(mailer, { ...ends, session }, superseded)
  return queue(mailer, thread, {
    text,
    parts,
    onChainBytes,
    hello: companion ? [envelope, companion] : [envelope],
  })
}

function queueOnSession(mailer: Mailer, thread: MailThread, text: string): Promise<MailMessage> {
  const { chunks: parts, onChainBytes } = splitMailText(text, false)
  return queue(mailer, thread, { text, parts, onChainBytes })
}

/** Seals every part, and stores them in one write with the session that follows the last. */
async function queue(
  mailer: Mailer,
  thread: MailThread,
  outgoing: { text: string; parts: readonly string[]; onChainBytes: number; hello?: readonly Hex[] },
): Promise<MailMessage> {
  const { keyring, stores, accountId } = mailer
  const posts = outgoing.hello ? [outgoing.hello] : []
  let { session } = thread
  let ratchet = false
  for (const part of outgoing.parts) {
    const sealed = await keyring.mailSealMessage(accountId, session, nowSeconds(), utf8ToHex(part))
    posts.push([sealed.envelope])
    session = sealed.session
    ratchet ||= sealed.ratcheted
  }
  const timestamp = Math.max(Date.now(), thread.lastMessageAt)
  const message: MailMessage = {
    id: `${timestamp}-${Math.random().toString(36).slice(2, 8)}`,
    sessionId: thread.sessionId,
    direction: 'out',
    body: outgoing.text,
    timestamp,
    block: null,
    txHash: null,
    status: 'pending',
    ratchet,
    bytes: outgoing.onChainBytes,
  }
  await stores.saveMailThread(accountId, {
    ...thread,
    ...(await sessionFields(mailer, session)),
    lastMessageAt: timestamp,
    preview: previewOf(outgoing.text),
    outbox: [...thread.outbox, { message, posts }],
  })
  return message
}
