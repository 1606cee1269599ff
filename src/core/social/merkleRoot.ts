import { sha256 } from '@noble/hashes/sha2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'

const LEAF = Uint8Array.of(0)
const NODE = Uint8Array.of(1)

/** The tree hash of RFC 6962 over a post's chunk digests, level by level as the contract folds it. */
export function merkleRoot(digests: readonly Uint8Array[]): Uint8Array {
  if (digests.some((digest) => digest.length !== 32)) throw new RangeError('A digest has 32 bytes')
  let level: Uint8Array[] = digests.map((digest) => sha256(concatBytes(LEAF, digest)))
  while (level.length > 1) level = levelAbove(level)
  const [root] = level
  if (!root) throw new RangeError('A Merkle tree needs a leaf')
  return root
}

/** An odd last node goes up as it is. Doubling it would give two lists the same root. */
function levelAbove(level: readonly Uint8Array[]): Uint8Array[] {
  return level.flatMap((left, at) => {
    if (at % 2 === 1) return []
    const right = level[at + 1]
    return [right ? sha256(concatBytes(NODE, left, right)) : left]
  })
}
