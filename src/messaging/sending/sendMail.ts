import { currentMaxFee } from '#chains/mail/monadChain.ts'
import { mailPostGasEstimate } from '#core/mail/mailGas.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { utf8ToHex } from '#lib/encoding/utf8Hex.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { checkContactUpgrade } from '#messaging/contacts/savedContacts.ts'
import { splitMailText } from '#messaging/core/splitMailText.ts'
import { MIN_SEND_GAS_WEI } from '#messaging/identity/mailGas.ts'
import { type MailIdentityStatus, mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import { mailUpgradeStatus } from '#messaging/identity/mailUpgrade.ts'
import { announceMailActivity } from '#messaging/mailActivity.ts'
import { type Mailer, nowSeconds, withMailRecords } from '#messaging/Mailer.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import type { MailMessage, MailThread, OutgoingText } from '#messaging/mailRecords.ts'
import { conversationWith, newThread, oldThreads, previewOf, threadsToWrite } from '#messaging/mailThreads.ts'
import { t } from '#messaging/texts.ts'

import { postWaitingMail } from './postWaitingMail.ts'

/** A generation-2 hello with its companion. */
const UPGRADE_HELLO_BYTES = 26_603
/** A text for an open conversation is stored after so long without an answer from the network. */
const PATIENCE_MS = 3000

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

/** Resolves once the text is stored. From then on it gets posted, after a reload too, and must not be sent again. */
export async function sendMail(mailer: Mailer, contactKey: string, typed: string): Promise<SentMail> {
  const { stores, accountId } = mailer
  const text = typed.trim()
  if (text === '') throw new UserError(t('nothingToSend'))
  const contact = await stores.findMailContact(accountId, contactKey)
  if (!contact) throw new UserError(t('noVerifiedKeys'))
  const written = async () => threadsToWrite(await stores.loadMailThreads(accountId), contact.key)
  const oldOnes = async () => oldThreads(await stores.loadMailThreads(accountId), contact.key)
  const isOpen = (await written()).length > 0 && (await oldOnes()).length === 0
  const status = mailIdentityStatus(mailer)
  const identity = await (isOpen ? withTimeout(status, PATIENCE_MS) : status)
  if (identity && identity.gasWei < MIN_SEND_GAS_WEI) throw new UserError(t('outOfGas'))
  const plan =
    identity && canUpgrade(await written(), identity)
      ? await upgradePlan(mailer, contact, identity.gasWei)
      : null

  const message = await withMailRecords(mailer, async () => {
    const threads = await written()
    const [thread] = threads
    const upgrade = identity && canUpgrade(threads, identity) ? plan : null
    const old = await oldOnes()
    if (thread && !upgrade && old.length === 0) return queueOnSession(mailer, thread, text)
    if (!identity) throw new Error('The state of the own keys is unknown')
    if (identity.publishedBlock === null) throw new UserError(t('publishFirst'))
    const hello = upgrade ?? { bundle: contact.bundle, myBlock: identity.publishedBlock }
    const ends = { contactKey: contact.key, rotation: identity.rotation }
    return queueFirstMessage(mailer, ends, hello, text, { spare: upgrade ? thread : undefined, old })
  })
  announceMailActivity()
  return { message, posting: postWaitingMail(mailer) }
}

/** From a later rotation the hello would come as a stranger's. With several devices, some may lack the stronger keys. */
function canUpgrade([thread, other]: readonly MailThread[], { rotation }: MailIdentityStatus): boolean {
  return !thread || (!other && thread.generation === 1 && thread.rotation === rotation)
}

/** Null unless both sides have stronger keys and the mail key can pay for the large hello. */
async function upgradePlan(mailer: Mailer, contact: MailContact, gasWei: bigint): Promise<HelloPlan | null> {
  try {
    const { block } = await mailUpgradeStatus(mailer)
    if (block === null) return null
    const upgrade = await checkContactUpgrade(mailer, contact)
    if (!upgrade) return null
    const needWei = (mailPostGasEstimate(UPGRADE_HELLO_BYTES) * (await currentMaxFee()) * 3n) / 2n
    return gasWei < needWei ? null : { bundle: upgrade.bundle, myBlock: block }
  } catch {
    return null
  }
}

/** The hello is sealed at once, since it makes the session. It answers the old hellos, and upgrades the spare session. */
async function queueFirstMessage(
  mailer: Mailer,
  ends: Pick<MailThread, 'contactKey' | 'rotation'>,
  { bundle, myBlock }: HelloPlan,
  text: string,
  { spare, old }: { spare: MailThread | undefined; old: readonly MailThread[] },
): Promise<MailMessage> {
  const { stores, keyring, accountId } = mailer
  const { chunks, onChainBytes } = splitMailText(text, true)
  const [first = '', ...parts] = chunks
  const times = await timesOfNext(mailer, ends.contactKey)
  const { session, sessionId, envelope, companion } = await keyring.mailSealHello(
    accountId,
    ends.rotation,
    bundle,
    String(myBlock),
    times.sentAt,
    utf8ToHex(first),
  )
  const thread = {
    ...(await newThread(mailer, { ...ends, sessionId, session })),
    previous: old.map((one) => one.sessionId),
  }
  const message = outgoing(thread, text, times, onChainBytes)
  const hello: OutgoingText = {
    message,
    posts: [companion ? [envelope, companion] : [envelope]],
    parts,
    sessions: [sessionId],
    opensSession: true,
  }
  await stores.changeMailThreads(accountId, (all) => [
    { ...thread, ...newsOf(message), outbox: [hello] },
    ...all.map((one) => (one.sessionId === spare?.sessionId ? { ...one, isSpare: true } : one)),
  ])
  return message
}

async function queueOnSession(mailer: Mailer, thread: MailThread, text: string): Promise<MailMessage> {
  const { chunks: parts, onChainBytes } = splitMailText(text, false)
  const message = outgoing(thread, text, await timesOfNext(mailer, thread.contactKey), onChainBytes)
  await mailer.stores.saveMailThread(mailer.accountId, {
    ...thread,
    ...newsOf(message),
    outbox: [...thread.outbox, { message, posts: [], parts }],
  })
  return message
}

type Times = Pick<MailMessage, 'timestamp' | 'sentAt'>

/** Later than all that waits in the conversation, since the outboxes of its sessions are emptied by time. */
async function timesOfNext({ stores, accountId }: Mailer, contactKey: string): Promise<Times> {
  const sessions = conversationWith(await stores.loadMailThreads(accountId), contactKey)
  const waiting = sessions.flatMap(({ outbox }) => outbox.map(({ message }) => message.timestamp + 1))
  return {
    timestamp: Math.max(Date.now(), ...sessions.map(({ lastMessageAt }) => lastMessageAt), ...waiting),
    sentAt: Math.max(nowSeconds(), ...sessions.map(({ lastSentAt = 0 }) => lastSentAt + 1)),
  }
}

const newsOf = ({ timestamp, sentAt, body }: MailMessage) => ({
  lastMessageAt: timestamp,
  lastSentAt: sentAt,
  preview: previewOf(body),
})

function outgoing({ sessionId }: MailThread, body: string, times: Times, bytes: number): MailMessage {
  return {
    ...times,
    id: `${times.timestamp}-${Math.random().toString(36).slice(2, 8)}`,
    sessionId,
    direction: 'out',
    body,
    block: null,
    txHash: null,
    status: 'pending',
    ratchet: false,
    bytes,
  }
}
