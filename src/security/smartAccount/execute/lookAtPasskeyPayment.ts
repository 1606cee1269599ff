import type { Look } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'
import { lookAtRelayed } from '#chains/sponsor/lookAtRelayed.ts'

import { lookAtBatch } from './lookAtBatch.ts'
import { signedBatches } from './signedBatches.ts'

/** A payment that a passkey signed, by the batch's signature. Nothing for one that isn't a passkey's. */
export async function lookAtPasskeyPayment({ hash, payer }: Payment): Promise<Look | undefined> {
  const batches = signedBatches(payer)
  const batch = await batches.find(hash)
  return batch && lookAtRelayed(batches, batch, await lookAtBatch(batch))
}
