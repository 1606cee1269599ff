import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { getTonWalletState } from './tonClient.ts'
import { isSuperseded, storedTonMessage, type TonMessage } from './tonMessages.ts'

/** What became of a message by the wallet's seqno. "expired" counts only after its `untilMs`. */
export async function lookAtTonMessage(message: TonMessage, fetch?: Fetch): Promise<TransactionState> {
  const { seqno } = await getTonWalletState(message.from, fetch)
  // A node that is behind the message's own seqno knows nothing of it.
  if (seqno < message.seqno) return { is: 'missing' }
  return { is: seqno === message.seqno || (await isSuperseded(message)) ? 'expired' : 'done' }
}

/** The same for one that another page has sent. */
export async function findTonMessage(hash: string, fetch?: Fetch): Promise<TransactionState> {
  const message = await storedTonMessage(hash)
  if (!message) return { is: 'missing' }
  // The clock is read first: an answer that was asked for in time may be late.
  const isOver = Date.now() >= message.untilMs
  const state = await lookAtTonMessage(message, fetch)
  return state.is === 'expired' && !isOver ? { is: 'pending' } : state
}
