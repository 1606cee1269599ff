/*
 * Computes what an update publishes from its terms and the private witness: the commitment and
 * self-ciphertext of the remaining balance, and the commitment of the sent note.
 */
import { blindV2, commitV2, selfPadV2 } from '#core/privacy/confidential/confidentialHashes.ts'
import { AMOUNT_BOUND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { fieldMod } from '#core/privacy/poseidon2/field.ts'

import type { UpdatePublicInputs, UpdateWitness } from './UpdateStatement.ts'

export type UpdateTerms = Pick<
  UpdatePublicInputs,
  'ownerTag' | 'nonce' | 'context' | 'recipientTag' | 'withdrawAmount'
>

export interface UpdateOutputs extends Pick<UpdatePublicInputs, 'newCommit' | 'newSelfCt' | 'noteCommit'> {
  newBalance: bigint
}

/** What an update leaves behind. That `ownerTag` belongs to the secret is for the proof to show. */
export function updateOutputs(terms: UpdateTerms, witness: UpdateWitness): UpdateOutputs {
  const { ownerTag, context, recipientTag } = terms
  const { secret, sendAmount, noteBlinding } = witness
  // Old 100, pending 20 and 5, sent 30 and withdrawn 10 leave 85.
  const newBalance =
    witness.pendingAmount.reduce((sum, amount) => sum + amount, witness.oldBalance) -
    sendAmount -
    terms.withdrawAmount
  // Refused before any reduction, since `fieldMod` would turn a negative balance into a large
  // field element.
  if (newBalance < 0n || newBalance >= AMOUNT_BOUND) throw new RangeError('balance out of range')
  // Blinding and pad both use the successor of the old nonce; the field's last element wraps to 0.
  const nonce = fieldMod(terms.nonce + 1n)
  return {
    newBalance,
    newCommit: commitV2(newBalance, blindV2(secret, nonce, context), ownerTag),
    newSelfCt: fieldMod(newBalance + selfPadV2(secret, nonce, context)),
    noteCommit: commitV2(sendAmount, noteBlinding, recipientTag),
  }
}
