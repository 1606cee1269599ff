import { REMEMBERED_MS } from '#chains/agreedAnswer.ts'
import type { Look } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { BLOCKHASH_LIFETIME_MS } from './blockhashWindow.ts'
import { readSignature } from './solanaSignature.ts'

/** Slow blocks stretch the minute of a blockhash. */
export const MAY_LAND_MS = 3 * BLOCKHASH_LIFETIME_MS

/** A payment that another page sent: its blockhash went with that page, so time has to tell when it can't land any more. */
export async function lookAtSolanaPayment(chain: ChainDescriptor, { hash, at }: Payment): Promise<Look> {
  const ask = (rpcs: readonly string[]) =>
    readSignature({ ...chain, rpcs }, hash, { searchTransactionHistory: true })
  const first = await ask(chain.rpcs)
  const isOver = Math.abs(Date.now() - at) > MAY_LAND_MS
  // A node that lags doesn't know what has landed: then every one that answers has to say so.
  const states =
    first.is === 'open' && isOver
      ? await Promise.allSettled(chain.rpcs.map((rpc) => ask([rpc]))).then((all) =>
          all.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : [])),
        )
      : [first]
  const ended = states.find(({ is }) => is !== 'open')
  if (ended) return { is: ended.is === 'confirmed' ? 'done' : 'reverted' }
  const isUnknown = states.every((state) => state.is === 'open' && state.unknownAtSlot !== undefined)
  if (!isOver || states.length === 0 || !isUnknown) return { is: 'pending' }
  return { is: Math.abs(Date.now() - at) > REMEMBERED_MS ? 'over' : 'expired' }
}
