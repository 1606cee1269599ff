import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { Payment } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { BLOCKHASH_LIFETIME_MS } from './blockhashWindow.ts'
import { readSignature } from './solanaSignature.ts'

/** Slow blocks stretch the minute of a blockhash. */
export const MAY_LAND_MS = 3 * BLOCKHASH_LIFETIME_MS

/** A payment that another page sent: its blockhash went with that page, so time has to tell when it can't land any more. */
export async function lookAtSolanaPayment(
  chain: ChainDescriptor,
  { hash, at }: Payment,
): Promise<Pick<TransactionState, 'is'>> {
  const state = await readSignature(chain, hash, { searchTransactionHistory: true })
  if (state.is === 'confirmed') return { is: 'done' }
  if (state.is === 'failed') return { is: 'reverted' }
  const isOver = Math.abs(Date.now() - at) > MAY_LAND_MS
  return { is: isOver && state.unknownAtSlot !== undefined ? 'expired' : 'pending' }
}
