/*
 * Compares the level-by-level root with a plain recursive one, so that the two ways of building
 * the tree confirm each other.
 */
import { concat, sha256, toBytes, toHex } from 'viem'
import { expect, test } from 'vitest'

import type { Hex } from '#lib/encoding/hex.ts'

import { merkleRoot } from './merkleRoot.ts'

/** RFC 6962, section 2.1: split at the largest power of two below the length. */
function treeHash(entries: readonly Hex[]): Hex {
  if (entries.length === 1) return sha256(concat(['0x00', ...entries]))
  let split = 1
  // The strict comparison keeps the right side from being empty: 5 entries split at 4, and 4
  // entries at 2.
  while (split * 2 < entries.length) split *= 2
  return sha256(concat(['0x01', treeHash(entries.slice(0, split)), treeHash(entries.slice(split))]))
}

test('the root is that of the recursive definition', () => {
  const digests = Array.from({ length: 1024 }, (_, at) => sha256(toHex(at, { size: 2 })))
  // Every count up to 40 covers odd nodes at several levels; the larger ones reach a full tree of
  // 1024 leaves and the tree just below it.
  for (const count of [...Array.from({ length: 40 }, (_, at) => at + 1), 329, 1023, 1024]) {
    const leaves = digests.slice(0, count)
    expect(toHex(merkleRoot(leaves.map((leaf) => toBytes(leaf)))), `${count} leaves`).toBe(treeHash(leaves))
  }
})

test('nothing has no root, and neither has what is no digest', () => {
  expect(() => merkleRoot([])).toThrow('needs a leaf')
  expect(() => merkleRoot([new Uint8Array(32), new Uint8Array(64)])).toThrow('32 bytes')
})
