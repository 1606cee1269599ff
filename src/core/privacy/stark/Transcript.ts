/*
 * Derives challenges from a 32-byte Keccak state that is replaced by each absorb and each draw.
 * Prover and verifier must therefore absorb the same bytes and draw in the same order, or their
 * challenges part from that step on.
 */
import { keccak_256 } from '@noble/hashes/sha3.js'

import { fieldMod } from '#core/privacy/poseidon2/field.ts'
import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import type { StarkAir } from './StarkAir.ts'
import { BLINDING_DEGREE, type StarkOptions } from './starkDomains.ts'

const LABEL = 'ZELVAR-STARK-v3'

/** The verifier's questions, each a hash of all that came before it (Fiat-Shamir), beginning with the statement. */
export class Transcript {
  #state: Uint8Array

  constructor(air: Omit<StarkAir, 'publicColumns' | 'evaluate'>, { blowup, queries }: StarkOptions) {
    const { traceLength, width, numChunks, numConstraints, statement } = air
    // Other sizes or options lead to other challenges from the start.
    const numbers = [traceLength, width, numChunks, numConstraints, blowup, queries, BLINDING_DEGREE]
    this.#state = keccak_256(concatBytes(utf8ToBytes(LABEL), fieldsToBytes(numbers), keccak_256(statement)))
  }

  absorb(bytes: Uint8Array): void {
    // The 2 in front marks an absorb; a draw puts a 1 behind the state instead.
    this.#state = keccak_256(concatBytes(Uint8Array.of(2), this.#state, bytes))
  }

  absorbFields(values: readonly bigint[]): void {
    this.absorb(fieldsToBytes(values))
  }

  /** A field element. */
  challenge(): bigint {
    return fieldMod(this.#squeeze())
  }

  index(limit: number): number {
    // Lies below the limit, and evenly so when the limit is a power of two, since that divides
    // 2²⁵⁶.
    return Number(this.#squeeze() % BigInt(limit))
  }

  #squeeze(): bigint {
    this.#state = keccak_256(concatBytes(this.#state, Uint8Array.of(1)))
    return fromBigEndian(this.#state)
  }
}

export function fieldsToBytes(values: readonly (bigint | number)[]): Uint8Array {
  return concatBytes(...values.map((value) => toBigEndian(value, 32)))
}
