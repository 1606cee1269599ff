import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { Look } from '#chains/lookAtPayment.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'

import { getTonRunTimes, getTonWalletState, SECOND } from './tonClient.ts'
import { isSuperseded, LAG_MS, storedTonMessage, type TonMessage } from './tonMessages.ts'

/** What became of a message by the wallet's seqno. "expired" counts only after its `untilMs`. */
export async function lookAtTonMessage(message: TonMessage, fetch?: Fetch): Promise<TransactionState> {
  const { seqno } = await getTonWalletState(message.from, fetch)
  // A node that is behind the message's own seqno knows nothing of it.
  if (seqno < message.seqno) return { is: 'missing' }
  if (seqno === message.seqno || (await isSuperseded(message))) return { is: 'expired' }
  if (Date.now() < message.untilMs) return { is: 'done' }
  // Since then, another device may have taken the seqno of one that never ran.
  await pause(SECOND)
  const ranAt = (await getTonRunTimes(message.from, fetch))[seqno - 1 - message.seqno]
  return { is: ranAt !== undefined && ranAt * 1000 < message.untilMs - LAG_MS ? 'done' : 'missing' }
}

/** The same for one that another page has sent. */
export async function findTonMessage(hash: string, fetch?: Fetch): Promise<Look> {
  const message = await storedTonMessage(hash)
  if (!message) return { is: 'missing' }
  // The clock is read first: an answer that was asked for in time may be late.
  const isOver = Date.now() >= message.untilMs
  const state = await lookAtTonMessage(message, fetch)
  if (isOver) return state.is === 'missing' ? { is: 'over' } : state
  return state.is === 'expired' ? { is: 'pending' } : state
}
