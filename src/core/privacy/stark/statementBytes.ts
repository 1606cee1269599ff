/*
 * Packs the public side of an update into bytes that a contract can build as well. updateBinding
 * comes first and hashes what the update holds beside the public inputs; its result then becomes
 * the last word of statementBytes. Both check shapes and ranges before they write.
 */
import { keccak_256 } from '@noble/hashes/sha3.js'

import { AMOUNT_BOUND, MAX_FOLD, PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import type { UpdatePublicInputs } from './UpdateStatement.ts'

/** What a proof is bound to: Solidity's `abi.encode` of the public inputs in their order. */
export function statementBytes(inputs: UpdatePublicInputs): Uint8Array {
  const { pendingKind, pendingValue, pendingSkip, withdrawAmount, binding } = inputs
  const slots = [pendingKind, pendingValue, pendingSkip]
  // Fixed arrays are written without a length, so a missing slot would shift all words after it.
  // With 8 slots there are 34 words and the binding, 1120 bytes together.
  if (slots.some(({ length }) => length !== MAX_FOLD) || binding.length !== 32)
    throw new RangeError('public inputs shape')

  const words = [
    inputs.ownerTag,
    inputs.oldCommit,
    inputs.nonce,
    inputs.context,
    inputs.recipientTag,
    BigInt(inputs.sendEnabled),
    withdrawAmount,
    ...pendingKind,
    ...pendingValue,
    ...pendingSkip.map(BigInt),
    inputs.newCommit,
    inputs.newSelfCt,
    inputs.noteCommit,
  ]
  // x and x + p are the same field element but different bytes, so only the reduced form is taken.
  if (words.some((word) => word < 0n || word >= FIELD_P))
    throw new RangeError('public input outside the field')
  if (withdrawAmount >= AMOUNT_BOUND) throw new RangeError('withdraw amount out of range')
  // The value of a note is a commitment and may be large; that of a deposit is an amount.
  const isTooLarge = (value: bigint, slot: number) =>
    pendingKind[slot] === BigInt(PENDING_KIND.CLEAR) && value >= AMOUNT_BOUND
  if (pendingValue.some(isTooLarge)) throw new RangeError('deposit value out of range')

  const writer = new ByteWriter('big')
  for (const word of words) writer.uint(word, 32)
  return writer.bytes(binding).done()
}

/** Ties a proof to what the contract's update holds beside the public inputs. Addresses have 20 bytes. */
export function updateBinding(
  to: Uint8Array,
  withdrawTo: Uint8Array,
  asNative: boolean,
  noteCiphertext: Uint8Array,
  deadline: bigint,
): Uint8Array {
  if (to.length !== 20 || withdrawTo.length !== 20 || deadline < 0n || deadline >= 2n ** 64n)
    throw new RangeError('binding shape')
  const writer = new ByteWriter('big')
  for (const address of [to, withdrawTo]) writer.uint(0, 12).bytes(address)
  // The ciphertext enters as its hash, so five words are hashed whatever its length.
  writer.uint(Number(asNative), 32).bytes(keccak_256(noteCiphertext)).uint(deadline, 32)
  return keccak_256(writer.done())
}
