// WOTS+C: one-time signatures without checksum chains. The signer searches a counter under which the digits have a fixed
// sum, so a forger who raises one digit must lower another.

import type { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import {
  COUNTER_BYTES,
  MAX_COUNTER,
  NODE_BYTES,
  WOTS_CHAINS,
  WOTS_DIGIT_SUM,
  WOTS_STEPS,
} from './c10Params.ts'
import { nodeAt, nodesOf } from './merkleTree.ts'
import { ADDRESS_TYPE, type Position, type TweakableHash } from './TweakableHash.ts'

export function wotsPublicKey(hash: TweakableHash, position: Position, skSeed: Uint8Array): Uint8Array {
  const ends = chainValues(hash, position, skSeed, () => WOTS_STEPS)
  return hash.at(position, ADDRESS_TYPE.wotsPublicKey).node(ends)
}

/** The chain values, then the counter. */
export function wotsSign(
  hash: TweakableHash,
  position: Position,
  skSeed: Uint8Array,
  message: Uint8Array,
): Uint8Array {
  const counted = concatBytes(message, new Uint8Array(COUNTER_BYTES))
  const fields = new DataView(counted.buffer)
  for (let counter = 0; counter < MAX_COUNTER; counter++) {
    fields.setUint32(NODE_BYTES, counter)
    const digest = signableDigest(hash, position, counted)
    if (!digest) continue
    const values = chainValues(hash, position, skSeed, (chain) => digitAt(digest, chain))
    return concatBytes(values, counted.subarray(NODE_BYTES))
  }
  throw new Error('WOTS+C search exhausted')
}

/** Reads one signature. Nothing when its counter doesn't give the digit sum. */
export function wotsPublicKeyFrom(
  hash: TweakableHash,
  position: Position,
  message: Uint8Array,
  signature: ByteReader,
): Uint8Array | undefined {
  const values = signature.bytes(WOTS_CHAINS * NODE_BYTES)
  const digest = signableDigest(hash, position, concatBytes(message, signature.bytes(COUNTER_BYTES)))
  if (!digest) return undefined
  for (let chain = 0; chain < WOTS_CHAINS; chain++)
    walkChain(hash, position, chain, nodeAt(values, chain), digitAt(digest, chain), WOTS_STEPS)
  return hash.at(position, ADDRESS_TYPE.wotsPublicKey).node(values)
}

function chainValues(
  hash: TweakableHash,
  position: Position,
  skSeed: Uint8Array,
  stepsOf: (chain: number) => number,
): Uint8Array {
  return nodesOf(WOTS_CHAINS, (chain) => {
    const value = hash.at(position, ADDRESS_TYPE.wotsSecret, chain).node(skSeed)
    walkChain(hash, position, chain, value, 0, stepsOf(chain))
    return value
  })
}

/** In place, so that no earlier value of the chain stays in memory. */
function walkChain(
  hash: TweakableHash,
  position: Position,
  chain: number,
  value: Uint8Array,
  from: number,
  to: number,
): void {
  for (let step = from; step < to; step++)
    hash.at(position, ADDRESS_TYPE.chainStep, chain, step).node(value, value)
}

function signableDigest(
  hash: TweakableHash,
  position: Position,
  counted: Uint8Array,
): Uint8Array | undefined {
  const digest = hash.at(position, ADDRESS_TYPE.chainStep).full(counted)
  let sum = 0
  for (let chain = 0; chain < WOTS_CHAINS; chain++) sum += digitAt(digest, chain)
  return sum === WOTS_DIGIT_SUM ? digest.slice() : undefined
}

/** Groups of three bits, from the most significant one. */
function digitAt(digest: Uint8Array, chain: number): number {
  const bit = 3 * chain
  const word = ((digest[bit >> 3] ?? 0) << 8) | (digest[(bit >> 3) + 1] ?? 0)
  return (word >> (13 - (bit & 7))) & 7
}
