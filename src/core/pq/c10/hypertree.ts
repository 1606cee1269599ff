// Trees of one-time keys in two layers: a key of the bottom layer signs a FORS key, a key of the top one a bottom root.

import type { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { LAYERS, NODE_BYTES, TREE_HEIGHT } from './c10Params.ts'
import { type HashPair, merkleTree, nodesOf, rootFromPath } from './merkleTree.ts'
import { positionIn } from './messageIndexes.ts'
import { ADDRESS_TYPE, type Position, type TweakableHash } from './TweakableHash.ts'
import { wotsPublicKey, wotsPublicKeyFrom, wotsSign } from './wots.ts'

export function hypertreeRoot(hash: TweakableHash, skSeed: Uint8Array): Uint8Array {
  // The top layer is a single tree, so key pair 0 only chooses a path, which is dropped here.
  return treeAround(hash, positionIn(LAYERS - 1, 0), skSeed).root
}

export function hypertreeSign(
  hash: TweakableHash,
  bottom: Position,
  skSeed: Uint8Array,
  forsPublicKey: Uint8Array,
): Uint8Array {
  const parts: Uint8Array[] = []
  let message = forsPublicKey
  for (const position of upFrom(bottom)) {
    const { root, path } = treeAround(hash, position, skSeed)
    // hypertreeRootFrom reads in this same order: chain values, counter, path, or 688 + 4 + 144 =
    // 836 bytes a layer.
    parts.push(wotsSign(hash, position, skSeed, message), path)
    message = root
  }
  return concatBytes(...parts)
}

/** Reads one signature. Nothing when one of its counters is refused. */
export function hypertreeRootFrom(
  hash: TweakableHash,
  bottom: Position,
  forsPublicKey: Uint8Array,
  signature: ByteReader,
): Uint8Array | undefined {
  let message = forsPublicKey
  for (const position of upFrom(bottom)) {
    const leaf = wotsPublicKeyFrom(hash, position, message, signature)
    // The reader is left in the middle of this layer, so the caller can't read on from it.
    if (!leaf) return undefined
    const path = signature.bytes(TREE_HEIGHT * NODE_BYTES)
    message = rootFromPath(leaf, position.keyPair, path, pairHash(hash, position))
  }
  return message
}

/**
 * A bottom tree's number is its leaf in the top tree: the root of tree 300 is signed by key pair
 * 300 of tree 0.
 */
function upFrom(bottom: Position): readonly Position[] {
  return [bottom, positionIn(1, bottom.tree)]
}

function treeAround(hash: TweakableHash, position: Position, skSeed: Uint8Array) {
  // All 512 public keys are rebuilt from the seed, so a signature pays for this once a layer.
  const leaves = nodesOf(2 ** TREE_HEIGHT, (keyPair) => wotsPublicKey(hash, { ...position, keyPair }, skSeed))
  return merkleTree(leaves, position.keyPair, pairHash(hash, position))
}

function pairHash(hash: TweakableHash, position: Position): HashPair {
  // A node belongs to the whole tree. With the signing pair left in its address, the root would
  // change with the key that signs and no longer match the one from key generation, which uses
  // pair 0.
  const wholeTree = { ...position, keyPair: 0 }
  return (pair, height, index) => hash.at(wholeTree, ADDRESS_TYPE.treeNode, height, index).node(pair)
}
