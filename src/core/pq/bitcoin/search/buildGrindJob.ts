import { bip143Preimage } from '#core/chains/utxo/utxoTransaction.ts'
import { HALF, mod, ORDER } from '#core/pq/bitcoin/keys/curve.ts'
import type { VaultSecret } from '#core/pq/bitcoin/keys/VaultSecret.ts'
import { hardestPosition, lengthWindow } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { codeSeparatorEnds } from '#core/pq/bitcoin/script/scriptCode.ts'
import { SIGHASH_ALL, type VaultTx } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import type { GrindJob, GrindTail } from './GrindJob.ts'
import { sha256Midstate, wordsOf } from './sha256Compress.ts'

export interface PrefixTable {
  prefixBits: number
  prefixes: number[]
}

/**
 * What the search on the page works with: two hashes of the transaction up to the block that holds the locktime, and how their
 * difference has to begin. Nothing in it could sign.
 */
export function buildGrindJob(
  tx: VaultTx,
  inputIndex: number,
  witnessScript: Uint8Array,
  value: bigint,
  position: number,
  { prefixBits, prefixes }: PrefixTable,
): GrindJob {
  const sections = [0, ...codeSeparatorEnds(witnessScript)]
  const [start, next] = [sections[position], sections[position + 1]]
  const input = tx.inputs[inputIndex]
  if (start === undefined || next === undefined || !input) throw new Error('no such position')
  const tailFrom = (section: number) =>
    midstateTail(bip143Preimage(tx, inputIndex, witnessScript.subarray(section), value, SIGHASH_ALL))
  return { v: 1, sequence: input.sequence, z1: tailFrom(start), z0: tailFrom(next), prefixBits, prefixes }
}

/** The locktime stands eight bytes before the end of the message. */
export function midstateTail(preimage: Uint8Array): GrindTail {
  const offset = preimage.length - 8
  const start = offset - (offset % 64)
  const rest = preimage.slice(start)
  rest.fill(0, offset - start, offset - start + 4)
  const blocks = rest.length + 9 <= 64 ? 1 : 2
  const padded = new ByteWriter('big')
    .bytes(rest)
    .u8(0x80)
    .bytes(new Uint8Array(64 * blocks - rest.length - 9))
    .u64(8 * preimage.length)
    .done()
  const mid = Array.from(sha256Midstate(preimage.subarray(0, start)), (word) => word >>> 0)
  return { mid, words: wordsOf(padded), locktimeOffset: offset - start }
}

/** How the difference of the two hashes begins where an entry serves the hardest position. */
export function buildPrefixTable({ path: { layout }, scalars }: VaultSecret): PrefixTable {
  const { L } = lengthWindow(layout.lengths[hardestPosition(layout)] as number)
  const reach = L / 2n + 1n
  const prefixBits = Math.max(1, Math.min(32, 256 - (2n * reach + 1n).toString(2).length))
  const shift = BigInt(256 - prefixBits)
  const mask = 2 ** prefixBits - 1
  const prefixes = new Set<number>()
  for (const signed of scalars.flatMap((scalar) => [scalar, ORDER - scalar])) {
    const half = mod(signed * HALF)
    for (const centre of [half, half + HALF]) {
      for (const edge of [mod(centre - reach), mod(centre + reach)]) {
        const first = Number(edge >> shift)
        // Hashes are reduced and wrap around: either moves the difference by a little.
        for (const next of [first, first + 1, first + 2]) prefixes.add((next & mask) >>> 0)
      }
    }
  }
  return { prefixBits, prefixes: [...prefixes].toSorted((one, other) => one - other) }
}
