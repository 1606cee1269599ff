import { fieldMod } from '#core/privacy/poseidon2/field.ts'

import { commitV1, notePadsV1 } from './confidentialHashes.ts'
import { AMOUNT_BOUND } from './confidentialProtocol.ts'
import { grumpkinSharedX } from './grumpkin.ts'

/** The x of the sender's one-time key, and the padded amount and blinding. */
export interface NoteV1 {
  ephX: bigint
  ct0: bigint
  ct1: bigint
}

/** Null for a note that isn't for this key, or doesn't hold what the chain committed to. */
export function openNoteV1(
  viewSecret: bigint,
  ownerX: bigint,
  { ephX, ct0, ct1 }: NoteV1,
  noteCommitment: bigint,
): { amount: bigint; blinding: bigint } | null {
  const sharedX = grumpkinSharedX(viewSecret, ephX)
  if (sharedX === undefined) return null
  const pads = notePadsV1(sharedX)
  const amount = fieldMod(ct0 - pads.amount)
  const blinding = fieldMod(ct1 - pads.blinding)
  if (amount >= AMOUNT_BOUND || commitV1(amount, blinding, ownerX) !== noteCommitment) return null
  return { amount, blinding }
}
