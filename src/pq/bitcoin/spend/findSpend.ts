/*
 * Translates the explorer's answer for one transaction: confirmed is done, known is pending, and
 * no answer is missing.
 */
import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { EsploraClient } from '#pq/bitcoin/chain/createEsploraClient.ts'

export async function findSpend(source: Pick<EsploraClient, 'tx'>, txid: string): Promise<TransactionState> {
  const found = await source.tx(txid)
  return { is: found ? (found.confirmed ? 'done' : 'pending') : 'missing' }
}
