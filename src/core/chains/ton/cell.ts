import { sha256 } from '@noble/hashes/sha2.js'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

/** TON keeps everything in cells: up to 1023 bits, and up to 4 further cells below. */
export interface Cell {
  /** One 0 or 1 each. */
  bits: readonly number[]
  refs: readonly Cell[]
  depth: number
  /** Names the cell with all that is below it. */
  hash: Uint8Array
}

const MOST_BITS = 1023
const MOST_REFS = 4

/** `new CellBuilder().uint(7, 32).ref(other).done()`; numbers are big-endian. */
export class CellBuilder {
  readonly #bits: number[] = []
  readonly #refs: Cell[] = []

  bit(value: boolean): this {
    return this.#append([value ? 1 : 0])
  }

  /** Refuses a number that does not fit. */
  uint(value: bigint | number, length: number): this {
    const bits = bitsOf(toBigEndian(value, Math.ceil(length / 8)))
    const spare = bits.splice(0, bits.length - length)
    if (spare.includes(1)) throw new RangeError(`The number does not fit in ${length} bits.`)
    return this.#append(bits)
  }

  /** As two's complement. */
  int(value: number, length: number): this {
    const half = 2 ** (length - 1)
    if (value < -half || value >= half) throw new RangeError(`The number does not fit in ${length} bits.`)
    return this.uint(value < 0 ? value + 2 * half : value, length)
  }

  bytes(value: Uint8Array): this {
    return this.#append(bitsOf(value))
  }

  /** Nanotons, behind the number of bytes that they take. */
  coins(value: bigint): this {
    const length = value === 0n ? 0 : Math.ceil(value.toString(16).length / 2)
    return this.uint(length, 4).uint(value, length * 8)
  }

  ref(cell: Cell): this {
    if (this.#refs.length === MOST_REFS) throw new RangeError('A cell holds at most 4 others.')
    this.#refs.push(cell)
    return this
  }

  /** All that the other cell holds, in place. */
  inline({ bits, refs }: Pick<Cell, 'bits' | 'refs'>): this {
    for (const ref of refs) this.ref(ref)
    return this.#append(bits)
  }

  /** In place where there is room, else below; the first bit says which. */
  either(cell: Cell): this {
    const fits = MOST_BITS - this.#bits.length - 1 >= cell.bits.length
    const isInline = fits && this.#refs.length + cell.refs.length <= MOST_REFS
    return isInline ? this.bit(false).inline(cell) : this.bit(true).ref(cell)
  }

  done(): Cell {
    return makeCell([...this.#bits], [...this.#refs])
  }

  #append(bits: readonly number[]): this {
    if (this.#bits.length + bits.length > MOST_BITS) throw new RangeError('A cell holds at most 1023 bits.')
    this.#bits.push(...bits)
    return this
  }
}

/** The cell as it is hashed and sent, without what it refers to. */
export function cellRecord({ bits, refs }: Pick<Cell, 'bits' | 'refs'>): Uint8Array {
  const whole = Math.floor(bits.length / 8)
  const sizes = Uint8Array.of(refs.length, whole + Math.ceil(bits.length / 8))
  // Where the last byte is not full, a 1 closes the bits.
  const closed = bits.length % 8 === 0 ? bits : [...bits, 1]
  const data = new Uint8Array(Math.ceil(closed.length / 8))
  for (const [at, bit] of closed.entries()) data[at >> 3] = (data[at >> 3] ?? 0) | (bit << (7 - (at & 7)))
  return concatBytes(sizes, data)
}

export function bitsOf(bytes: Uint8Array): number[] {
  return Array.from({ length: 8 * bytes.length }, (_, at) => ((bytes[at >> 3] ?? 0) >> (7 - (at & 7))) & 1)
}

function makeCell(bits: readonly number[], refs: readonly Cell[]): Cell {
  const depths = refs.map(({ depth }) => toBigEndian(depth, 2))
  const hashes = refs.map(({ hash }) => hash)
  return {
    bits,
    refs,
    depth: refs.length === 0 ? 0 : 1 + Math.max(...refs.map(({ depth }) => depth)),
    hash: sha256(concatBytes(cellRecord({ bits, refs }), ...depths, ...hashes)),
  }
}
