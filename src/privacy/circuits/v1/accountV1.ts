// Its notes lie in the queue itself, and the circuit makes them, so one that doesn't open means that another wallet's
// key is registered: nothing is skipped.

import { readContract } from 'viem/actions'

import { monadPublicClient } from '#chains/evm/monad.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { blindV1, commitV1, openSelfCtV1 } from '#core/privacy/confidential/confidentialHashes.ts'
import { PENDING_KIND, contextV1, splitPendingWord } from '#core/privacy/confidential/confidentialProtocol.ts'
import { type NoteV1, openNoteV1 } from '#core/privacy/confidential/openNoteV1.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  AccountState,
  AccountView,
  PendingEntry,
  ReadAccount,
} from '#privacy/confidential/ConfidentialVersion.ts'
import { readQueue } from '#privacy/confidential/account/readQueue.ts'
import { viewOf } from '#privacy/confidential/account/viewOf.ts'
import { wrapperV1Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import { freshRead } from '#privacy/confidential/contracts/freshRead.ts'
import type { ViewingKey } from '#privacy/confidential/keys.ts'
import { protocolT } from '#privacy/confidential/protocolTexts.ts'
import { circuitT as t } from '#privacy/circuits/texts.ts'

export interface PendingRecordV1 extends NoteV1 {
  readonly kindAndValue: bigint
}

/**
 * Reads the account first, because its state tells readQueue what to fetch and its head numbers
 * the records. One entry that doesn't open fails the whole read, so a caller never gets a partial
 * balance.
 */
export async function readV1Account(wrapper: Hex, address: Hex, key: ViewingKey): Promise<ReadAccount> {
  const client = monadPublicClient()
  const contract = { address: wrapper, abi: wrapperV1Abi } as const
  const state = await freshRead(() =>
    readContract(client, { ...contract, functionName: 'account', args: [address] }),
  )
  const records = await readQueue<PendingRecordV1>(state, (from, limit) =>
    readContract(client, { ...contract, functionName: 'pending', args: [address, from, limit] }),
  )
  // Binds the hashes to this chain and wrapper. It is returned as well, since the update must use
  // the same value.
  const context = contextV1(MONAD_CHAIN_ID, wrapper)
  const unconsumed = openPendingV1(key, state.head, records)
  return { state, unconsumed, view: viewBalanceV1(key, state, context, unconsumed), context }
}

/**
 * Expects the records in queue order, with `first` as the index of the first: from 4, three
 * records become entries 4, 5 and 6. An empty queue gives an empty list.
 */
export function openPendingV1(
  { viewSecret, x }: Pick<ViewingKey, 'viewSecret' | 'x'>,
  first: bigint,
  records: readonly PendingRecordV1[],
): PendingEntry[] {
  return records.map((record, at) => {
    const index = first + BigInt(at)
    const packed = record.kindAndValue
    const { kind, value } = splitPendingWord(packed)
    // A deposit's amount is readable in the word itself, so it needs no key and its blinding is 0.
    if (kind === PENDING_KIND.CLEAR) return { index, packed, kind: 'deposit', amount: value, blinding: 0n }
    // Throws instead of dropping the record, since spendFrom needs indices without a gap.
    if (kind !== PENDING_KIND.NOTE) throw new UserError(protocolT('unknownKind', { index }))
    const opening = openNoteV1(viewSecret, x, record, value)
    if (!opening) throw new UserError(t('unopened', { index }))
    return { index, packed, kind: 'note', ...opening }
  })
}

/** Throws when the folded balance isn't one that this key wrote. */
export function viewBalanceV1(
  { viewSecret, x }: Pick<ViewingKey, 'viewSecret' | 'x'>,
  { commit, selfCt, nonce }: AccountState,
  context: bigint,
  entries: readonly PendingEntry[],
): AccountView {
  const available = openSelfCtV1(viewSecret, nonce, context, selfCt)
  // The opened number counts only once it reproduces the stored commitment. At nonce 0 no update
  // has written one yet, so there is nothing to compare; the first update writes under nonce 1.
  if (nonce > 0n && commitV1(available, blindV1(viewSecret, nonce, context), x) !== commit)
    throw new UserError(t('otherViewer'))
  return viewOf(available, entries)
}
