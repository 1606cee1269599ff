/*
 * Collects fields as separate byte arrays in call order and joins them in `done`. The order given
 * to the constructor picks one number encoder, which serves all widths from `u8` to `u256`.
 */
import { toBigEndian } from './bigEndian.ts'
import { concatBytes } from './concatBytes.ts'
import { toLittleEndian } from './littleEndian.ts'

/** Builds a binary format field by field; `new ByteWriter('little').u8(1).u64(lamports).bytes(key).done()`. */
export class ByteWriter {
  readonly #parts: Uint8Array[] = []
  readonly #write: typeof toBigEndian

  constructor(order: 'big' | 'little') {
    this.#write = order === 'big' ? toBigEndian : toLittleEndian
  }

  bytes(value: Uint8Array): this {
    // The array itself is kept, not a copy, so it must stay unchanged until `done` has joined the
    // parts.
    this.#parts.push(value)
    return this
  }

  /** An unsigned number of any width. */
  uint(value: bigint | number, length: number): this {
    // A value that is negative or too wide throws here, before anything is appended.
    return this.bytes(this.#write(value, length))
  }

  u8(value: number): this {
    return this.uint(value, 1)
  }

  u16(value: number): this {
    return this.uint(value, 2)
  }

  u32(value: number): this {
    return this.uint(value, 4)
  }

  u64(value: bigint | number): this {
    return this.uint(value, 8)
  }

  u128(value: bigint | number): this {
    return this.uint(value, 16)
  }

  u256(value: bigint | number): this {
    return this.uint(value, 32)
  }

  done(): Uint8Array<ArrayBuffer> {
    return concatBytes(...this.#parts)
  }
}
