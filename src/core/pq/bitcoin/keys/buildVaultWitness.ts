/*
 * Assembles the witness for a solution that was found earlier, working out its numbers anew
 * instead of relying on the search. The section hashes come from the transaction, indexNumbers
 * finds the pool depths and tags, and each position is then checked against its length window
 * before its keys are made. The ordinary signature comes last, once every position has passed, so
 * a solution that doesn't fit throws before that key is used.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { countPinArrangements, pinSolution } from '#core/pq/bitcoin/arrangements/pins.ts'
import { countTagArrangements, solveTags } from '#core/pq/bitcoin/arrangements/tags.ts'
import type { PqsbLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { scriptNumber } from '#core/pq/bitcoin/script/scriptCode.ts'
import { derSignature } from '#core/pq/bitcoin/transaction/derSignature.ts'
import type { VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import { gateKeys, sighashes, type Sign, windowSign } from './puzzle.ts'
import { commitmentSignature, type VaultLock } from './VaultLock.ts'
import type { VaultSecret } from './VaultSecret.ts'

/** The stack that spends the vault output, the bottom first. Throws on entries that don't solve the transaction. */
export function buildVaultWitness(
  secret: VaultSecret,
  lock: VaultLock,
  tx: VaultTx,
  inputIndex: number,
  value: bigint,
  entries: readonly number[],
  signs: readonly Sign[],
): Uint8Array[] {
  const { layout } = secret.path
  const { lengths } = layout
  if (entries.length !== lengths.length || signs.length !== lengths.length)
    throw new Error('one entry and one sign per position')
  // Position p uses z[p] and z[p + 1], so n positions need n + 1 hashes; the last one is also what
  // the ordinary key signs.
  const z = sighashes(tx, inputIndex, lock.witnessScript, value)
  const { numbers, positionTags, groupTags } = indexNumbers(layout, entries)
  const reveal = (entry: number) => commitmentSignature(secret.scalars[entry] as bigint)
  // Hash160 is RIPEMD-160 over SHA-256, so this value leads to the tag's commitment without
  // showing the signature behind it.
  const tagValue = (entry: number) => sha256(reveal(entry))

  const positions = lengths.map((length, position) => {
    const [zThis, zNext] = [z[position] as bigint, z[position + 1] as bigint]
    const [entry, sign] = [entries[position] as number, signs[position] as Sign]
    const scalar = secret.scalars[entry] as bigint
    // windowSign tries 1 before -1 and gives 0 when neither fits, so the sign must be the one it
    // finds first, as candidateEntries also demands.
    if (windowSign(zNext, zThis, scalar, length) !== sign)
      throw new Error(`position ${position} does not pass for this transaction`)
    const keys = gateKeys(zNext, zThis, scalar, sign)
    if (!keys) throw new Error('a gate key is the point at infinity')
    const tag = positionTags[position]
    return [
      ...(tag === undefined ? [] : [tagValue(tag)]),
      keys.T,
      keys.A,
      reveal(entry),
      keys.B,
      scriptNumber(numbers[position] as number),
    ]
  })
  // Bottom first: with two positions the order is signature, group tags, position 1, position 0,
  // script. Reversing puts position 0 on top, where the script meets it first.
  return [
    ordinarySignature(secret.ecdsaKey, z.at(-1) as bigint),
    ...groupTags.map(tagValue),
    ...positions.toReversed().flat(),
    lock.witnessScript,
  ]
}

interface IndexNumbers {
  readonly numbers: readonly number[]
  /** The tag entries of pinned positions. */
  readonly positionTags: readonly number[]
  readonly groupTags: readonly number[]
}

function indexNumbers(layout: PqsbLayout, entries: readonly number[]): IndexNumbers {
  const { commitments, lengths, pins, tags, maxArrangements: cap } = layout
  if (tags) {
    const solved = solveTags(commitments, tags, entries)
    if (!solved) throw new Error('the tags of this solution cannot be met')
    // The count stops soon after it passes the cap, so the message names the cap and gives no
    // exact count.
    if (countTagArrangements(commitments, tags, entries, solved.tagEntries, cap) > cap)
      throw new Error(`this solution leaves a forger more than the layout's ${cap} arrangements`)
    return { numbers: solved.numbers, positionTags: [], groupTags: solved.tagEntries }
  }
  // With 5 commitments, 1 pin and entries [1, 3], entry 1 lies at depth 1 and its tag is then
  // entry 2; the pool is left as [0, 3, 4], so entry 3 also gets number 1.
  const solved = pinSolution(commitments, pins, entries)
  if (!solved) throw new Error('the pins of this solution cannot be met')
  const count = countPinArrangements(commitments, lengths.length, pins, entries, solved.tagEntries)
  if (count > cap)
    throw new Error(`this solution leaves a forger ${count} arrangements, more than the layout's ${cap}`)
  return { numbers: solved.indexes, positionTags: solved.tagEntries, groupTags: [] }
}

function ordinarySignature(ecdsaKey: bigint, z: bigint): Uint8Array {
  const key = toBigEndian(ecdsaKey, 32)
  try {
    // `z` is a digest already, so hashing it again would sign something else.
    const compact = secp256k1.sign(toBigEndian(z, 32), key, { prehash: false })
    const { r, s } = secp256k1.Signature.fromBytes(compact)
    return derSignature(r, s)
  } finally {
    wipe(key)
  }
}
