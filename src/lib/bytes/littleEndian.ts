import { fromBigEndian, toBigEndian } from './bigEndian.ts'

/** Refuses a negative value and one that needs more than `length` bytes. */
export function toLittleEndian(value: bigint | number, length: number): Uint8Array<ArrayBuffer> {
  return toBigEndian(value, length).reverse()
}

export function fromLittleEndian(bytes: Uint8Array): bigint {
  return fromBigEndian(bytes.toReversed())
}
