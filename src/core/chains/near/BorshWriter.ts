import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** Writes NEAR's binary format: little-endian numbers, and a length before everything that may be longer or shorter. */
export class BorshWriter extends ByteWriter {
  constructor() {
    super('little')
  }

  /** Writes the low 8 bits of a larger number. */
  override u8(value: number): this {
    return this.bytes(Uint8Array.of(value))
  }

  override uint(value: bigint | number, length: number): this {
    if (value < 0 || BigInt(value) >> BigInt(8 * length) > 0n)
      throw new RangeError(`borsh: value out of range for u${8 * length}`)
    return super.uint(value, length)
  }

  text(value: string): this {
    return this.vector(utf8ToBytes(value))
  }

  vector(value: Uint8Array): this {
    return this.u32(value.length).bytes(value)
  }
}
