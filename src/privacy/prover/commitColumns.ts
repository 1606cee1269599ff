import type { Slots } from './openSlots.ts'

export type Hash = (bytes: Uint8Array) => Uint8Array

export interface Commitment {
  root: Uint8Array
  open: (leaf: number) => { values: bigint[]; salt: Uint8Array; path: Uint8Array[] }
}

interface Columns {
  columns: readonly number[]
  /** Values in each column. */
  size: number
  /** Values of one column in a leaf, as far apart from each other as they can be. */
  together: number
  /** 32 bytes for each leaf, so that a leaf which stays closed tells nothing. */
  salts?: readonly Uint8Array[]
}

/** A Merkle tree over the values of some columns. */
export function commitColumns(
  { get, write }: Slots,
  hash: Hash,
  { columns, size, together, salts }: Columns,
): Commitment {
  const leaves = size / together
  const firstLeaf = columns.flatMap((column) =>
    Array.from({ length: together }, (_, at) => column + at * leaves),
  )
  const saltOf = (leaf: number) => salts?.[leaf] ?? new Uint8Array()

  const values = 32 * together * columns.length
  const bytes = new Uint8Array(values + (salts ? 32 : 0))
  const view = new DataView(bytes.buffer)
  let level = new Uint8Array(32 * leaves)
  for (let leaf = 0; leaf < leaves; leaf++) {
    for (let at = 0; at < firstLeaf.length; at++) write((firstLeaf[at] as number) + leaf, view, 32 * at)
    bytes.set(saltOf(leaf), values)
    level.set(hash(bytes), 32 * leaf)
  }
  const levels = [level]
  while (level.length > 32) {
    const above = new Uint8Array(level.length / 2)
    for (let at = 0; at < above.length; at += 32) above.set(hash(level.subarray(2 * at, 2 * at + 64)), at)
    levels.push((level = above))
  }

  return {
    root: level,
    open: (leaf) => ({
      values: firstLeaf.map((slot) => get(slot + leaf)),
      salt: saltOf(leaf),
      path: levels.slice(0, -1).map((nodes, height) => {
        const sibling = 32 * ((leaf >> height) ^ 1)
        return nodes.subarray(sibling, sibling + 32)
      }),
    }),
  }
}
