import type { GrindJob, GrindTail } from './GrindJob.ts'
import { INITIAL_STATE, sha256Compress } from './sha256Compress.ts'

/** The locktimes among `from` … `from + count - 1` that are worth an exact check, ascending. GPU and plugin must agree. */
export function grindFilterCpu(job: GrindJob, from: number, count: number): number[] {
  validateGrindJob(job)
  const { prefixBits, prefixes } = job
  const z1 = new Sha256dTop(job.z1)
  const z0 = new Sha256dTop(job.z0)
  const { bitmap, shift } = prefixBitmap(job)
  const hits: number[] = []
  for (let at = 0; at < count; at++) {
    const locktime = (from + at) >>> 0
    const prefix = ((z1.top(locktime) - z0.top(locktime)) >>> 0) >>> (32 - prefixBits)
    const coarse = prefix >>> shift
    if (((bitmap[coarse >>> 5] as number) >>> (coarse & 31)) & 1 && includesSorted(prefixes, prefix))
      hits.push(locktime)
  }
  return hits
}

export function validateGrindJob({ z1, z0, prefixBits }: GrindJob): void {
  for (const { mid, words, locktimeOffset } of [z1, z0]) {
    if (mid.length !== 8 || (words.length !== 16 && words.length !== 32)) throw new Error('bad job tail')
    if (!Number.isInteger(locktimeOffset) || locktimeOffset < 0 || locktimeOffset > 63)
      throw new Error('bad locktime offset')
  }
  if (!Number.isInteger(prefixBits) || prefixBits < 1 || prefixBits > 32) throw new Error('bad prefix width')
}

/** One bit for the beginning of each prefix. It settles nearly every locktime without a search of the table. */
export function prefixBitmap({ prefixBits, prefixes }: GrindJob): {
  bitmap: Uint32Array<ArrayBuffer>
  shift: number
} {
  const width = Math.min(prefixBits, 20)
  const shift = prefixBits - width
  const bitmap = new Uint32Array(Math.max(1, 2 ** (width - 5)))
  for (const prefix of prefixes) {
    const coarse = prefix >>> shift
    bitmap[coarse >>> 5] = (bitmap[coarse >>> 5] as number) | (1 << (coarse & 31))
  }
  return { bitmap, shift }
}

const START = Int32Array.from(INITIAL_STATE)

/** The first 32 bits of a message's double SHA-256, for one locktime after the other. */
export class Sha256dTop {
  readonly #mid: Int32Array
  readonly #blocks: readonly Int32Array[]
  /** Where each byte of the locktime goes, and the word's value without it. */
  readonly #places: readonly { block: Int32Array; word: number; shift: number; before: number }[]
  /** The second message: a digest, and the padding of its 32 bytes. */
  readonly #outer = Int32Array.of(0, 0, 0, 0, 0, 0, 0, 0, 0x80000000, 0, 0, 0, 0, 0, 0, 256)
  /** The first digest takes shape where the second message wants it. */
  readonly #inner = this.#outer.subarray(0, 8)
  readonly #digest = new Int32Array(8)

  constructor({ mid, words, locktimeOffset }: GrindTail) {
    this.#mid = Int32Array.from(mid)
    const blocks = Array.from({ length: words.length / 16 }, (_, block) =>
      Int32Array.from(words.slice(16 * block, 16 * block + 16)),
    )
    this.#blocks = blocks
    this.#places = [0, 1, 2, 3].flatMap((byte) => {
      const at = locktimeOffset + byte
      const block = blocks[at >> 6]
      const word = (at & 63) >> 2
      return block ? [{ block, word, shift: 24 - 8 * (at & 3), before: block[word] as number }] : []
    })
  }

  top(locktime: number): number {
    for (const { block, word, before } of this.#places) block[word] = before
    let bytes = locktime
    for (const { block, word, shift } of this.#places) {
      block[word] = (block[word] as number) | ((bytes & 255) << shift)
      bytes >>>= 8
    }
    this.#inner.set(this.#mid)
    for (const block of this.#blocks) sha256Compress(this.#inner, block)
    this.#digest.set(START)
    sha256Compress(this.#digest, this.#outer)
    return (this.#digest[0] as number) >>> 0
  }
}

function includesSorted(values: readonly number[], wanted: number): boolean {
  let low = 0
  let high = values.length
  while (low < high) {
    const middle = (low + high) >> 1
    if ((values[middle] as number) < wanted) low = middle + 1
    else high = middle
  }
  return values[low] === wanted
}
