import type { Hex } from '#lib/encoding/hex.ts'
import type { ScanPosition } from '#messaging/core/scanPlan.ts'
import { type Mailer, withMailRecords } from '#messaging/Mailer.ts'
import type { MailThread } from '#messaging/mailRecords.ts'
import { sessionFields } from '#messaging/mailThreads.ts'

import { receiveHello } from './receiveHello.ts'
import { bodyText, storeReceived } from './storeReceived.ts'

export interface Pass {
  readonly mailer: Mailer
  /** The own identities whose mail it reads. */
  readonly rotations: readonly number[]
  readonly since: ScanPosition
  readonly found: { received: number; requests: number }
}

interface Candidate {
  readonly index: number
  readonly rotation: number
  /** Nothing for a hello. */
  readonly thread: MailThread | undefined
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
  for (const { index, rotation, thread } of await candidatesOf(pass, payloads)) {
    const payload = payloads[index] ?? '0x'
    const result = thread
      ? await receiveSessionMessage(pass.mailer, thread, payload, block)
      : await receiveHello(pass.mailer, { rotation, since: pass.since }, payload, wholeBlock)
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
    const sessions = threads.map(({ session }) => session)
    for (const { index, session } of await keyring.mailMatchTags(accountId, rotation, payloads, sessions))
      candidates.push({ index, rotation, thread: threads[session] })
  }
  return candidates.toSorted((a, b) => a.index - b.index)
}

async function receiveSessionMessage(
  mailer: Mailer,
  thread: MailThread,
  payload: Hex,
  block: bigint,
): Promise<'message' | 'part' | undefined> {
  const opened = await mailer.keyring.mailOpenMessage(
    mailer.accountId,
    thread.rotation,
    thread.session,
    payload,
  )
  if (!opened) return undefined
  const advanced = { ...thread, ...(await sessionFields(mailer, opened.session)) }
  return storeReceived(mailer, advanced, bodyText(opened.body), opened.timestamp, {
    // With the end of the cipher's tag: counters start again with each ratchet step, also within one block.
    id: `in-${block}-${opened.counter}-${payload.slice(-8)}`,
    block,
    ratchet: opened.ratcheted,
    bytes: payload.length / 2 - 1,
  })
}
