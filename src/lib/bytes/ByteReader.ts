import { fromBigEndian } from './bigEndian.ts'
import { fromLittleEndian } from './littleEndian.ts'

export class ByteReader {
  readonly #source: Uint8Array
  readonly #read: typeof fromBigEndian
  #at = 0

  constructor(source: Uint8Array, order: 'big' | 'little') {
    this.#source = source
    this.#read = order === 'big' ? fromBigEndian : fromLittleEndian
  }

  get position(): number {
    return this.#at
  }

  get left(): number {
    return this.#source.length - this.#at
  }

  /** A copy: the source may be wiped or reused. */
  bytes(length: number): Uint8Array<ArrayBuffer> {
    if (!Number.isInteger(length) || length < 0 || length > this.left)
      throw new RangeError('The data ends too early.')
    const part = new Uint8Array(length)
    part.set(this.#source.subarray(this.#at, this.#at + length))
    this.#at += length
    return part
  }

  /** An unsigned number of any width. */
  uint(length: number): bigint {
    return this.#read(this.bytes(length))
  }

  u8(): number {
    return Number(this.uint(1))
  }

  u16(): number {
    return Number(this.uint(2))
  }

  u32(): number {
    return Number(this.uint(4))
  }

  u64(): bigint {
    return this.uint(8)
  }

  u128(): bigint {
    return this.uint(16)
  }

  u256(): bigint {
    return this.uint(32)
  }

  /** For formats in which anything behind the last field is a fault. */
  end(): void {
    if (this.left > 0) throw new RangeError(`${this.left} bytes are left over.`)
  }
}
