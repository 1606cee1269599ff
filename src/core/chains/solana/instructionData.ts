import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'

/** Token instructions, by their first byte, that move nothing and give no right to anyone. */
export const HARMLESS_TOKEN_TAGS: ReadonlySet<number> = new Set([1, 5, 16, 17, 18, 21, 22, 23, 24])

/** Token-2022's transfer of a token that takes a fee of its own. */
export function isTransferWithFee(data: Uint8Array): boolean {
  return data[0] === 26 && data[1] === 1
}

export function readU32(data: Uint8Array, at: number): number {
  return Number(readUint(data, at, 4))
}

export function readU64(data: Uint8Array, at: number): bigint {
  return readUint(data, at, 8)
}

function readUint(data: Uint8Array, at: number, length: number): bigint {
  if (at + length > data.length) throw new RangeError('The data ends too early.')
  return fromLittleEndian(data.subarray(at, at + length))
}
