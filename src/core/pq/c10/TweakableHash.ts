import { sha256 } from '@noble/hashes/sha2.js'

import { wipe } from '#lib/bytes/wipe.ts'

import { NODE_BYTES } from './c10Params.ts'

export const ADDRESS_TYPE = {
  chainStep: 0,
  wotsPublicKey: 1,
  treeNode: 2,
  forsTree: 3,
  forsRoots: 4,
  wotsSecret: 5,
  forsSecret: 6,
} as const

/** A leaf of the hypertree. */
export interface Position {
  readonly layer: number
  readonly tree: number
  readonly keyPair: number
}

/** SHA-256 under a public seed and an address, so that no two hashes of a key are the same function. */
export class TweakableHash {
  /** The state after the first block, which only the seed fills. Copying it halves the work of a signature. */
  readonly #seeded = sha256.create()
  readonly #running = sha256.create()
  readonly #address = new Uint8Array(22)
  readonly #fields = new DataView(this.#address.buffer)
  readonly #digest = new Uint8Array(32)
  readonly #truncated = this.#digest.subarray(0, NODE_BYTES)

  constructor(pkSeed: Uint8Array) {
    this.#seeded.update(pkSeed).update(new Uint8Array(64 - NODE_BYTES))
  }

  /** Sets the address of the hashes that follow. */
  at({ layer, tree, keyPair }: Position, type: number, chainOrHeight = 0, stepOrIndex = 0): this {
    this.#fields.setUint8(0, layer)
    this.#fields.setUint32(5, tree)
    this.#fields.setUint8(9, type)
    this.#fields.setUint32(10, keyPair)
    this.#fields.setUint32(14, chainOrHeight)
    this.#fields.setUint32(18, stepOrIndex)
    return this
  }

  /** All 32 bytes, valid until the next hash. */
  full(input: Uint8Array): Uint8Array {
    // oxlint-disable-next-line no-underscore-dangle -- `clone` would allocate a hasher for each of half a million hashes
    this.#seeded._cloneInto(this.#running).update(this.#address).update(input).digestInto(this.#digest)
    return this.#digest
  }

  /** The first 16 bytes. `into` may be the input: that is how a secret is overwritten by its hash. */
  node(input: Uint8Array, into: Uint8Array = new Uint8Array(NODE_BYTES)): Uint8Array {
    this.full(input)
    into.set(this.#truncated)
    return into
  }

  /** Zero-fills the last input and output, which may have been secret. */
  destroy(): void {
    this.#running.destroy()
    wipe(this.#digest)
  }
}
