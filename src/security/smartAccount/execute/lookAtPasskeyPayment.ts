import type { Look } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'
import { isRecent } from '#chains/sponsor/relayedList.ts'

import { lookAtBatch } from './lookAtBatch.ts'
import { signedBatches } from './signedBatches.ts'

/** A payment that a passkey signed, by the batch's signature. Nothing for one that isn't a passkey's. */
export async function lookAtPasskeyPayment({ hash, payer }: Payment): Promise<Look | undefined> {
  const batches = signedBatches(payer)
  const batch = await batches.find(hash)
  if (!batch) return undefined
  const fate = await lookAtBatch(batch)
  // The list of payments tells of it from now on, so the next batch needn't.
  if (fate.is === 'landed' || fate.is === 'displaced') await batches.settle(batch.nonce)
  if (fate.is === 'landed') return { is: 'done', hash: fate.hash }
  if (fate.is === 'reverted') return { is: 'reverted', hash: fate.hash }
  if (fate.is === 'expired') return { is: 'expired' }
  if (fate.is === 'displaced') return { is: 'canceled' }
  if (fate.is === 'used' || (fate.is === 'open' && !isRecent(batch))) return { is: 'over' }
  // A node may be behind what another has said.
  if (fate.is !== 'open' || batch.settledAtMs !== undefined) return { is: 'pending' }
  void batches.handInAgain(batch)
  return { is: 'pending', givesWay: true }
}
