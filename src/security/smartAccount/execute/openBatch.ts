import { boundedWrite, endPayment } from '#chains/payments.ts'
import { UserError } from '#lib/UserError.ts'
import { smartAccountT as t } from '#security/smartAccount/texts.ts'

import { lookAtBatch } from './lookAtBatch.ts'
import { type SignedBatch, signedBatches } from './signedBatches.ts'

/** Before the account pays with its own key: throws while a passkey's signature may still make the same payment. */
export async function assertNoOpenBatch(address: string): Promise<void> {
  if (await openBatch(address)) throw new UserError(t('err.earlierOpen'), { code: 'earlier-open' })
}

/** A batch that can still run. Throws when that can't be told, and once when one that nobody saw land may have. */
export async function openBatch(address: string): Promise<SignedBatch | undefined> {
  const batches = signedBatches(address)
  for (const batch of await batches.read()) {
    if (batch.settledAtMs !== undefined) continue
    const fate = await lookAtBatch(batch)
    if (fate.is === 'open') return batch
    if (fate.is === 'unreadable') throw new UserError(t('err.earlierUnread'), { code: 'earlier-open' })
    if (fate.is === 'expired') {
      // Nobody can look it up after this, and home may still follow it.
      await boundedWrite(endPayment(`monad:${batch.r}`, { is: 'unsent', at: Date.now() }))
      await batches.forget(batch)
    } else {
      await batches.settle(batch.nonce)
      const sentence =
        'hash' in fate ? t('err.earlierLanded', { hash: fate.hash.slice(0, 10) }) : t('err.earlierUsed')
      throw new UserError(sentence, { code: 'earlier-landed' })
    }
  }
  return undefined
}
