// FORS+C: the few-time signature of the message digest. The signer searches a digest that picks leaf 0 of the last tree,
// so that tree needs no path: its one leaf stands for its root.

import type { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { FORS_HEIGHT, FORS_TREES, NODE_BYTES } from './c10Params.ts'
import { type HashPair, merkleTree, nodeAt, nodesOf, rootFromPath } from './merkleTree.ts'
import type { MessageIndexes } from './messageIndexes.ts'
import { ADDRESS_TYPE, type Position, type TweakableHash } from './TweakableHash.ts'

const LEAVES = 2 ** FORS_HEIGHT
const LAST_TREE = FORS_TREES - 1

/** The signature is every tree's secret, then the paths. */
export function forsSign(
  hash: TweakableHash,
  { position, forsLeaf }: MessageIndexes,
  skSeed: Uint8Array,
): { signature: Uint8Array; publicKey: Uint8Array } {
  const secretOf = (tree: number, leaf: number) =>
    hash.at(position, ADDRESS_TYPE.forsSecret, 0, tree * LEAVES + leaf).node(skSeed)
  const leafOf = (tree: number, leaf: number) => intoLeaf(hash, position, tree, leaf, secretOf(tree, leaf))
  const trees = Array.from({ length: LAST_TREE }, (_, tree) =>
    merkleTree(
      nodesOf(LEAVES, (leaf) => leafOf(tree, leaf)),
      forsLeaf(tree),
      pairHash(hash, position, tree),
    ),
  )
  const secrets = nodesOf(FORS_TREES, (tree) => secretOf(tree, forsLeaf(tree)))
  const roots = concatBytes(...trees.map(({ root }) => root), leafOf(LAST_TREE, 0))
  return {
    signature: concatBytes(secrets, ...trees.map(({ path }) => path)),
    publicKey: hash.at(position, ADDRESS_TYPE.forsRoots).node(roots),
  }
}

/** Reads one signature. */
export function forsPublicKeyFrom(
  hash: TweakableHash,
  { position, forsLeaf }: MessageIndexes,
  signature: ByteReader,
): Uint8Array {
  const secrets = signature.bytes(FORS_TREES * NODE_BYTES)
  const roots = nodesOf(FORS_TREES, (tree) => {
    const leaf = intoLeaf(hash, position, tree, forsLeaf(tree), nodeAt(secrets, tree))
    if (tree === LAST_TREE) return leaf
    const path = signature.bytes(FORS_HEIGHT * NODE_BYTES)
    return rootFromPath(leaf, forsLeaf(tree), path, pairHash(hash, position, tree))
  })
  return hash.at(position, ADDRESS_TYPE.forsRoots).node(roots)
}

/** Overwrites the secret. */
function intoLeaf(
  hash: TweakableHash,
  position: Position,
  tree: number,
  leaf: number,
  secret: Uint8Array,
): Uint8Array {
  return hash.at(position, ADDRESS_TYPE.forsTree, 0, tree * LEAVES + leaf).node(secret, secret)
}

/** Nodes are numbered across all trees. */
function pairHash(hash: TweakableHash, position: Position, tree: number): HashPair {
  return (pair, height, index) =>
    hash.at(position, ADDRESS_TYPE.forsTree, height, ((tree * LEAVES) >> height) + index).node(pair)
}
