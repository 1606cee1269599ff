import { sha256 } from '@noble/hashes/sha2.js'

import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { type C10PublicKey, FORS_HEIGHT, FORS_TREES, LAYERS, NODE_BYTES, TREE_HEIGHT } from './c10Params.ts'
import type { Position } from './TweakableHash.ts'

/** Which secrets a message is signed with. */
export interface MessageIndexes {
  /** In the bottom layer. */
  readonly position: Position
  readonly forsLeaf: (tree: number) => number
}

/** The digest's input is laid out in the EVM's 32-byte words. */
const PADDING = new Uint8Array(32 - NODE_BYTES)
const DOMAIN = new Uint8Array(32).fill(0xff)

/** Nothing unless the digest picks leaf 0 of the last FORS tree, as one randomiser in 2048 makes it do. */
export function messageIndexes(
  { pkSeed, pkRoot }: C10PublicKey,
  randomiser: Uint8Array,
  message: Uint8Array,
): MessageIndexes | undefined {
  const digest = fromBigEndian(
    sha256(concatBytes(pkSeed, PADDING, pkRoot, PADDING, randomiser, PADDING, message, DOMAIN)),
  )
  const bitsAt = (offset: number, count: number) =>
    Number(BigInt.asUintN(count, digest >> BigInt(256 - offset - count)))
  const forsLeaf = (tree: number) => bitsAt(tree * FORS_HEIGHT, FORS_HEIGHT)
  if (forsLeaf(FORS_TREES - 1) !== 0) return undefined
  return { position: positionIn(0, bitsAt(FORS_TREES * FORS_HEIGHT, LAYERS * TREE_HEIGHT)), forsLeaf }
}

/** `leaf` counts through all trees of the layer. */
export function positionIn(layer: number, leaf: number): Position {
  return { layer, tree: leaf >> TREE_HEIGHT, keyPair: leaf % 2 ** TREE_HEIGHT }
}
