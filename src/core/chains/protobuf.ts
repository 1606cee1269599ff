import { ByteReader } from '#lib/bytes/ByteReader.ts'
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

export interface ProtoField {
  field: number
  value: bigint | Uint8Array
}

/** The fields of a message in their order. Only numbers and bytes are read; no other kind is needed here. */
export function readProto(message: Uint8Array): ProtoField[] {
  const reader = new ByteReader(message, 'little')
  const fields: ProtoField[] = []
  try {
    while (reader.left > 0) fields.push(readField(reader))
  } catch (error) {
    if (error instanceof RangeError) throw new Error('protobuf overrun')
    throw error
  }
  return fields
}

function readField(reader: ByteReader): ProtoField {
  const key = readVarint(reader)
  const field = Number(key >> 3n)
  const kind = key & 7n
  if (kind === 0n) return { field, value: readVarint(reader) }
  if (kind === 2n) return { field, value: reader.bytes(Number(readVarint(reader))) }
  throw new Error('unsupported wire type')
}

function readVarint(reader: ByteReader): bigint {
  let value = 0n
  for (let shift = 0n; shift < 70n; shift += 7n) {
    const byte = reader.u8()
    value |= BigInt(byte & 0x7f) << shift
    if (byte < 0x80) return value
  }
  throw new RangeError('The number does not fit in 64 bits.')
}
