import type { ChainDescriptor } from '#core/chains/chains.ts'

import { lookAtSent } from './lookAtSent.ts'
import { isOpen, sentRecords } from './sentLedger.ts'
import type { SentTxRecord } from './sentTransaction.ts'

/**
 * What became of the sender's recorded transactions whose end nobody has seen, of those that `concerns` picks: after a
 * reload or in another tab one that is on its way looks as if it had never been made. "open" may still land.
 */
export async function earlierSent(
  chain: ChainDescriptor,
  from: string,
  concerns: (record: SentTxRecord) => boolean,
): Promise<'open' | 'landed' | undefined> {
  const records = (await sentRecords()).filter(
    (record) =>
      record.chainId === chain.id &&
      isOpen(record) &&
      record.from.toLowerCase() === from.toLowerCase() &&
      concerns(record),
  )
  for (const record of records) {
    // One that was dropped gives its nonce to the next transaction.
    const { state } = await lookAtSent(chain, record)
    if (state === 'pending' || state === 'unknown') return 'open'
    if (state === 'confirmed') return 'landed'
  }
  return undefined
}
