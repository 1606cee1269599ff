import type { ChainDescriptor } from '#core/chains/chains.ts'

import { type TxLookup, latestNonceOf, lookupOnEachNode, lookupTxStatus } from './broadcastOutcome.ts'
import {
  type SentTxOutcome,
  isGoneOutcome,
  isSettledOutcome,
  resolvePendingOutcome,
} from './pendingOutcome.ts'
import { setOutcome } from './sentLedger.ts'
import type { SentTxRecord } from './sentTransaction.ts'

/** `latestNonce` is how many transactions of the sender are in blocks, or null when the network doesn't answer. */
export type SentLook = SentTxOutcome & { readonly latestNonce: number | null }

/** Writes down what became of it, once that is settled. */
export async function lookAtSent(
  chain: ChainDescriptor,
  record: Pick<SentTxRecord, 'id' | 'from' | 'to' | 'data' | 'nonce' | 'attempts' | 'createdAt' | 'offline'>,
): Promise<SentLook> {
  // The count comes first: a transaction that lands between the two looks must not seem to have lost its place.
  const latestNonce = await latestNonceOf(chain, record.from)
  const lookups = new Map<string, TxLookup>()
  for (const { hash, kind } of record.attempts)
    lookups.set(hash, await lookupTxStatus(chain, hash, kind === 'cancel' ? undefined : record))
  const statuses = new Map([...lookups].map(([hash, { status }]) => [hash, status]))
  const resolve = () => resolvePendingOutcome(statuses, record, latestNonce, Date.now())
  let outcome = resolve()
  if (isGoneOutcome(outcome)) {
    // A transaction that counts as lost would be paid again, so every node is asked for it.
    for (const { hash, kind } of record.attempts)
      statuses.set(hash, await lookupOnEachNode(chain, hash, kind === 'cancel' ? undefined : record))
    outcome = resolve()
  }
  if (isSettledOutcome(outcome.state) && 'minedHash' in outcome) {
    const feeWei = lookups.get(outcome.minedHash)?.feeWei
    const settled = setOutcome(record.id, {
      state: outcome.state === 'failed' ? 'failed' : 'confirmed',
      hash: outcome.minedHash,
      kind: outcome.minedKind,
      at: Date.now(),
      ...(feeWei !== undefined && { feeWei: String(feeWei) }),
    })
    // The next look finds the same again.
    await settled.catch(() => undefined)
  }
  return { ...outcome, latestNonce }
}
