import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { NODE_BYTES } from './c10Params.ts'

/** Hashes `left ‖ right` into the node at a height (leaves are at 0) and index. */
export type HashPair = (pair: Uint8Array, height: number, index: number) => Uint8Array

/** Nodes lie end to end in one array, the way that they are hashed and signed. */
export function nodeAt(nodes: Uint8Array, index: number): Uint8Array {
  return nodes.subarray(index * NODE_BYTES, (index + 1) * NODE_BYTES)
}

export function nodesOf(count: number, make: (index: number) => Uint8Array): Uint8Array {
  const nodes = new Uint8Array(count * NODE_BYTES)
  for (let index = 0; index < count; index++) nodes.set(make(index), index * NODE_BYTES)
  return nodes
}

/** The root over all leaves, and the siblings on the way up from one of them. */
export function merkleTree(
  leaves: Uint8Array,
  leaf: number,
  hashPair: HashPair,
): { root: Uint8Array; path: Uint8Array } {
  const siblings: Uint8Array[] = []
  let level = leaves
  for (let height = 0; level.length > NODE_BYTES; height++) {
    siblings.push(nodeAt(level, (leaf >> height) ^ 1))
    level = parentsOf(level, height + 1, hashPair)
  }
  return { root: level, path: concatBytes(...siblings) }
}

export function rootFromPath(
  start: Uint8Array,
  leaf: number,
  path: Uint8Array,
  hashPair: HashPair,
): Uint8Array {
  let node = start
  for (let height = 0; height < path.length / NODE_BYTES; height++) {
    const sibling = nodeAt(path, height)
    const pair = (leaf >> height) & 1 ? concatBytes(sibling, node) : concatBytes(node, sibling)
    node = hashPair(pair, height + 1, leaf >> (height + 1))
  }
  return node
}

function parentsOf(level: Uint8Array, height: number, hashPair: HashPair): Uint8Array {
  const pairBytes = 2 * NODE_BYTES
  return nodesOf(level.length / pairBytes, (index) =>
    hashPair(level.subarray(index * pairBytes, (index + 1) * pairBytes), height, index),
  )
}
