import type { OpenedMailMessage } from '#keyring/protocol/mail.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { ScanPosition } from '#core/mail/mailCursors.ts'
import { type Mailer, withMailRecords } from '#messaging/Mailer.ts'
import type { MailThread } from '#messaging/mailRecords.ts'
import { newThread, sessionFields, threadsToWrite } from '#messaging/mailThreads.ts'
import { missedTexts } from '#messaging/sending/missedTexts.ts'

import { receiveHello } from './receiveHello.ts'
import { bodyText, storeReceived } from './storeReceived.ts'

export interface Pass {
  readonly mailer: Mailer
  /** The own identities whose mail it reads. */
  readonly rotations: readonly number[]
  readonly since: ScanPosition
  /** The newest one when this device first looked for mail. */
  readonly firstBlock: bigint
  readonly found: { received: number; requests: number }
}

interface Candidate {
  readonly index: number
  readonly rotation: number
  /** Nothing for a hello. */
  readonly thread: MailThread | undefined
  /** It may be a further device's answer to our hello. */
  readonly isAnswer: boolean
}

/** Opens what is the account's among one block's payloads. Reading a block twice changes nothing. */
export function receiveBlock(pass: Pass, block: bigint, payloads: readonly Hex[]): Promise<void> {
  return withMailRecords(pass.mailer, async () => {
    // An opened payload changes its session or adds one, so those after it are matched anew.
    for (let rest = payloads; rest.length > 0;) {
      const opened = await openFirst(pass, block, rest, payloads)
      rest = opened === undefined ? [] : rest.slice(opened + 1)
    }
  })
}

/** The position of the first payload that opens. View tags collide, so each is tried on all that match it. */
async function openFirst(
  pass: Pass,
  block: bigint,
  payloads: readonly Hex[],
  wholeBlock: readonly Hex[],
): Promise<number | undefined> {
  const isOld = block <= pass.firstBlock
  for (const { index, rotation, thread, isAnswer } of await candidatesOf(pass, payloads)) {
    const payload = payloads[index] ?? '0x'
    const receive = isAnswer ? receiveFurtherAnswer : receiveSessionMessage
    const result = thread
      ? await receive(pass.mailer, thread, payload, block)
      : await receiveHello(pass.mailer, { rotation, since: pass.since, isOld }, payload, wholeBlock)
    if (result === 'message') pass.found.received++
    if (result === 'request') pass.found.requests++
    if (result) return index
  }
  return undefined
}

async function candidatesOf({ mailer, rotations }: Pass, payloads: readonly Hex[]): Promise<Candidate[]> {
  const { stores, keyring, accountId } = mailer
  const all = await stores.loadMailThreads(accountId)
  const candidates: Candidate[] = []
  for (const rotation of rotations) {
    const threads = all.filter((thread) => thread.rotation === rotation)
    const answerable = threads.filter(({ unanswered }) => unanswered)
    const sessions = [
      ...threads.map(({ session }) => session),
      ...answerable.flatMap(({ unanswered }) => unanswered?.session ?? []),
    ]
    for (const { index, session } of await keyring.mailMatchTags(accountId, rotation, payloads, sessions)) {
      const isAnswer = session >= threads.length
      const thread = isAnswer ? answerable[session - threads.length] : threads[session]
      candidates.push({ index, rotation, thread, isAnswer })
    }
  }
  return candidates.toSorted((a, b) => a.index - b.index)
}

type Received = Promise<'message' | 'part' | undefined>

async function receiveSessionMessage(
  mailer: Mailer,
  thread: MailThread,
  payload: Hex,
  block: bigint,
): Received {
  const opened = await open(mailer, thread, thread.session, payload)
  if (!opened) return undefined
  const isFirstAnswer = thread.role === 'a' && thread.epoch === 0 && opened.ratcheted
  const advanced = {
    ...thread,
    ...(isFirstAnswer && (await firstAnswer(mailer, thread, payload))),
    ...(await sessionFields(mailer, opened.session)),
  }
  return store(mailer, advanced, opened, payload, block)
}

async function firstAnswer(
  mailer: Mailer,
  thread: MailThread,
  payload: Hex,
): Promise<Pick<MailThread, 'unanswered' | 'outbox'>> {
  const written = threadsToWrite(await mailer.stores.loadMailThreads(mailer.accountId), thread.contactKey)
  const isWritten = written.some(({ sessionId }) => sessionId === thread.sessionId)
  return {
    unanswered: { session: thread.session, firstAnswer: answerId(payload) },
    outbox: isWritten ? thread.outbox : [...(await missedTexts(mailer, thread)), ...thread.outbox],
  }
}

/** Another device of the contact has continued from our hello as well, and gets a thread of its own. */
async function receiveFurtherAnswer(
  mailer: Mailer,
  { unanswered, contactKey, rotation }: MailThread,
  payload: Hex,
  block: bigint,
): Received {
  const { stores, accountId } = mailer
  const sessionId = answerId(payload)
  if (!unanswered || unanswered.firstAnswer === sessionId) return undefined
  if (await stores.findMailThread(accountId, sessionId)) return undefined
  const opened = await open(mailer, { rotation }, unanswered.session, payload)
  if (!opened?.ratcheted) return undefined
  const thread = await newThread(mailer, { sessionId, session: opened.session, contactKey, rotation })
  return store(mailer, { ...thread, outbox: await missedTexts(mailer, thread) }, opened, payload, block)
}

/** The end of the cipher text differs for each. */
const answerId = (payload: Hex): Hex => `0x${payload.slice(-64).toLowerCase()}`

const open = (
  { keyring, accountId }: Mailer,
  { rotation }: Pick<MailThread, 'rotation'>,
  session: Hex,
  payload: Hex,
) => keyring.mailOpenMessage(accountId, rotation, session, payload)

function store(
  mailer: Mailer,
  thread: MailThread,
  { body, timestamp, counter, ratcheted }: OpenedMailMessage,
  payload: Hex,
  block: bigint,
): Received {
  return storeReceived(mailer, thread, bodyText(body), timestamp, {
    // With the end of the cipher's tag: counters start again with each ratchet step, also within one block.
    id: `in-${block}-${counter}-${payload.slice(-8)}`,
    block,
    ratchet: ratcheted,
    bytes: payload.length / 2 - 1,
  })
}
