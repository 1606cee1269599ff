/*
 * Reads numbers and keys from a byte array through one shared position: seek and skip move it, and
 * each read leaves it just behind the bytes it took. Data that ends too early throws.
 */
import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'

/** Reads an account's data, little-endian, from any offset. */
export class AccountReader {
  readonly #data: Uint8Array
  #at = 0

  constructor(data: Uint8Array) {
    this.#data = data
  }

  seek(offset: number): this {
    this.#at = offset
    return this
  }

  skip(length: number): this {
    return this.seek(this.#at + length)
  }

  u8(): number {
    return Number(this.#uint(1))
  }

  u16(): number {
    return Number(this.#uint(2))
  }

  u32(): number {
    return Number(this.#uint(4))
  }

  u64(): bigint {
    return this.#uint(8)
  }

  u128(): bigint {
    return this.#uint(16)
  }

  i128(): bigint {
    // The top bit becomes the sign: 2^128 − 1 turns into −1.
    return BigInt.asIntN(128, this.u128())
  }

  pubkey(): string {
    return bytesToBase58(this.#bytes(32))
  }

  /** Behind a flag byte, which is 0 when the value is absent. */
  optional<Value>(read: () => Value): Value | undefined {
    // When the flag is 0, `read` isn't called and the position stays right behind the flag.
    return this.u8() === 0 ? undefined : read()
  }

  #uint(length: number): bigint {
    return fromLittleEndian(this.#bytes(length))
  }

  #bytes(length: number): Uint8Array {
    if (this.#at + length > this.#data.length) throw new RangeError('eof')
    return this.#data.subarray(this.#at, (this.#at += length))
  }
}
