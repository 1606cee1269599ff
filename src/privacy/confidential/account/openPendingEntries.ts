/*
 * Decrypts an account for its owner: queued words become entries with amounts, and the encrypted
 * balance becomes a view. A deposit has its amount in the word itself, while a note needs its
 * sealed bytes too. The entries are opened first, because the view is made from them and the
 * folded balance.
 */
import { blindV2, commitV2, openSelfCtV2 } from '#core/privacy/confidential/confidentialHashes.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { PENDING_KIND, splitPendingWord } from '#core/privacy/confidential/confidentialProtocol.ts'
import { isKnownNote, openNote } from '#core/privacy/confidential/sealedNote.ts'
import { UserError } from '#lib/UserError.ts'
import type { AccountState, AccountView, PendingEntry } from '#privacy/confidential/ConfidentialVersion.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

import { viewOf } from './viewOf.ts'

export interface SealedNote {
  readonly ciphertext: Uint8Array
  readonly from: string
}

/** Reads a queue from its head on. Only notes have something sealed. */
export function openPendingEntries(
  keys: ConfidentialKeys,
  head: bigint,
  words: readonly bigint[],
  notes: readonly (SealedNote | undefined)[],
): PendingEntry[] {
  // `notes` runs parallel to `words`, with `undefined` at deposits. With a head of 40, the third
  // word gets index 42.
  return words.map((packed, at) => openEntry(keys, head + BigInt(at), packed, notes[at]))
}

export function openEntry(
  keys: ConfidentialKeys,
  index: bigint,
  packed: bigint,
  note: SealedNote | undefined,
): PendingEntry {
  const { kind, value } = splitPendingWord(packed)
  if (kind === PENDING_KIND.CLEAR) return { index, packed, kind: 'deposit', amount: value, blinding: 0n }
  // An unknown kind stops the whole read, whereas a note that doesn't open only becomes a skipped
  // entry of amount 0 and keeps its place in the queue.
  if (kind !== PENDING_KIND.NOTE) throw new UserError(t('unknownKind', { index }))
  if (!note) throw new Error(`The sealed note for pending entry ${index} was not provided.`)
  const { ciphertext, from } = note
  const opening = openNote(keys, ciphertext, value)
  return opening
    ? { index, packed, from, kind: 'note', ...opening }
    : {
        index,
        packed,
        from,
        kind: 'skipped',
        amount: 0n,
        blinding: 0n,
        unknownFormat: !isKnownNote(ciphertext),
      }
}

/** Throws when the folded balance isn't one that these keys wrote. */
export function accountView(
  { secret, tag }: ConfidentialKeys,
  { commit, selfCt, nonce }: AccountState,
  context: bigint,
  entries: readonly PendingEntry[],
): AccountView {
  const available = openSelfCtV2(secret, nonce, context, selfCt)
  // At nonce 0 there is no commitment to compare with yet, so the check begins with the first
  // update. From then on, keys other than those that wrote the balance are refused here.
  if (nonce > 0n && commitV2(available, blindV2(secret, nonce, context), tag) !== commit)
    throw new UserError(t('otherOwner'))
  return viewOf(available, entries)
}
