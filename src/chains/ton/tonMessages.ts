// A wallet's seqno tells that a message has run, not which. So the messages of all tabs are written down: no two that can
// still run share a seqno, and one that has expired isn't taken for the next with its number.

import { sendingT } from '#chains/texts.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

export interface TonMessage {
  readonly hash: string
  readonly from: string
  readonly seqno: number
  /** `LAG_MS` after the last second it could run: by then the service shows whether it has. */
  readonly untilMs: number
}

/** The wallet's state names no time, so the service gets this long to show a seqno that moved in the last second. */
export const LAG_MS = 60_000

/** A store that hangs or fails must not lock the money in. */
const STORE_MS = 3000

const messages = recordList<TonMessage>({
  key: chainsKeys.tonMessages,
  keep: 40,
  idOf: ({ hash }) => hash,
  isItem: (value): value is TonMessage =>
    isRecord(value) && typeof value['seqno'] === 'number' && typeof value['untilMs'] === 'number',
})

/** Throws while its seqno is taken. That of a message that has run stays taken: a lagging node may hand it out again. */
export async function claimSeqno(message: TonMessage): Promise<void> {
  let isTaken = false
  const claimed = messages.change((all) => {
    isTaken = all.some(
      ({ from, seqno, untilMs }) => from === message.from && seqno >= message.seqno && Date.now() < untilMs,
    )
    return isTaken ? all : [message, ...all]
  })
  await withTimeout(claimed, STORE_MS)
  if (isTaken) throw new UserError(sendingT('earlierOpen'))
}

/** For a message that was never sent, or was refused. */
export async function releaseSeqno(message: TonMessage): Promise<void> {
  const released = messages.change((all) => all.filter(({ hash }) => hash !== message.hash))
  await withTimeout(released, STORE_MS)
}

export const storedTonMessage = async (hash: string): Promise<TonMessage | undefined> =>
  (await messages.read()).find((message) => message.hash === hash)

/** A later message found its seqno still free. */
export async function isSuperseded({ hash, from, seqno, untilMs }: TonMessage): Promise<boolean> {
  const all = (await withTimeout(messages.read(), STORE_MS)) ?? []
  return all.some(
    (one) => one.hash !== hash && one.from === from && one.seqno === seqno && one.untilMs >= untilMs,
  )
}
