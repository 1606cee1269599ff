import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

// What Cosmos and Tron transactions are written in. A message is the concatenation of its fields.

/** A whole number from 0 to 2^64 - 1, also written when it is 0. */
export function protoNumber(field: number, value: bigint | number): Uint8Array {
  return concatBytes(varint(field * 8), varint(value))
}

/** Texts, bytes and messages within messages, also written when they are empty. */
export function protoBytes(field: number, value: Uint8Array | string): Uint8Array {
  const bytes = typeof value === 'string' ? utf8ToBytes(value) : value
  return concatBytes(varint(field * 8 + 2), varint(bytes.length), bytes)
}

function varint(value: bigint | number): Uint8Array {
  let rest = BigInt(value)
  if (rest < 0n || rest >= 2n ** 64n) throw new RangeError('The number does not fit in 64 bits.')
  const bytes: number[] = []
  while (rest > 0x7fn) {
    bytes.push(Number(rest & 0x7fn) | 0x80)
    rest >>= 7n
  }
  return Uint8Array.from([...bytes, Number(rest)])
}
