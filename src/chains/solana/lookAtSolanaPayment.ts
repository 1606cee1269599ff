import { foundByAny, REMEMBERED_MS } from '#chains/agreed.ts'
import type { Look } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { BLOCKHASH_LIFETIME_MS } from './blockhashWindow.ts'
import { readSignature } from './solanaSignature.ts'

/** Slow blocks stretch the minute of a blockhash. */
export const MAY_LAND_MS = 3 * BLOCKHASH_LIFETIME_MS

/** A payment that another page sent: its blockhash went with that page, so time has to tell when it can't land any more. */
export async function lookAtSolanaPayment(chain: ChainDescriptor, { hash, at }: Payment): Promise<Look> {
  const ask = (from: ChainDescriptor) => readSignature(from, hash, { searchTransactionHistory: true })
  const first = await ask(chain)
  const isOver = Math.abs(Date.now() - at) > MAY_LAND_MS
  const look = async (one: ChainDescriptor) => {
    const state = await ask(one)
    return state.is === 'open' && state.unknownAtSlot !== undefined ? undefined : state
  }
  // A node that lags doesn't know what has landed: then every one that answers has to say so.
  const state = first.is === 'open' && isOver ? await foundByAny(chain, look).catch(() => first) : first
  if (state) return { is: state.is === 'open' ? 'pending' : state.is }
  return { is: Math.abs(Date.now() - at) > REMEMBERED_MS ? 'over' : 'expired' }
}
