import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'

// Algorand hashes and signs its own strict form of MessagePack: sorted keys, nothing empty, the shortest numbers. General
// libraries neither write that form nor notice where others strayed from it.

export type AlgorandValue =
  | null
  | boolean
  | number
  | bigint
  | string
  | Uint8Array
  | readonly AlgorandValue[]
  | AlgorandFields
export type AlgorandFields = ReadonlyMap<string, AlgorandValue>

/** Heads for the lengths that take 1, 2 or 4 bytes; the 0 says that there is no such head. */
type Heads = readonly [one: number, two: number, four: number]
const TEXT: Heads = [0xd9, 0xda, 0xdb]
const BYTES: Heads = [0xc4, 0xc5, 0xc6]
const LIST: Heads = [0, 0xdc, 0xdd]
const MAP: Heads = [0, 0xde, 0xdf]

export function encodeAlgorandMsgpack(value: AlgorandValue): Uint8Array {
  if (value === null) return Uint8Array.of(0xc0)
  if (typeof value === 'boolean') return Uint8Array.of(value ? 0xc3 : 0xc2)
  if (typeof value === 'number' || typeof value === 'bigint') return encodeInteger(value)
  if (typeof value === 'string') {
    const bytes = utf8ToBytes(value)
    return concatBytes(
      bytes.length < 32 ? Uint8Array.of(0xa0 + bytes.length) : head(bytes.length, TEXT),
      bytes,
    )
  }
  if (value instanceof Uint8Array) return concatBytes(head(value.length, BYTES), value)
  if (isList(value))
    return concatBytes(countHead(value.length, 0x90, LIST), ...value.map(encodeAlgorandMsgpack))
  const entries = [...value].filter(([, item]) => !isEmpty(item))
  // By code units, as the keys are compared with each other.
  entries.sort(([one], [other]) => (one < other ? -1 : 1))
  return concatBytes(countHead(entries.length, 0x80, MAP), ...entries.flat().map(encodeAlgorandMsgpack))
}

function isList(value: readonly AlgorandValue[] | AlgorandFields): value is readonly AlgorandValue[] {
  return Array.isArray(value)
}

function isEmpty(value: AlgorandValue): boolean {
  if (typeof value !== 'object') return !value
  if (value === null) return true
  if (value instanceof Uint8Array) return value.length === 0
  return (isList(value) ? value.length : value.size) === 0
}

function encodeInteger(value: number | bigint): Uint8Array {
  if (typeof value === 'number' && !Number.isSafeInteger(value))
    throw new Error('msgpack: only integers are supported')
  if (value < 0) throw new Error('msgpack: negative integers are not used by Algorand transactions')
  if (value < 0x80) return Uint8Array.of(Number(value))
  const size = [1, 2, 4, 8].findIndex((length) => BigInt(value) < 2n ** BigInt(8 * length))
  if (size < 0) throw new Error('msgpack: integer out of range')
  return concatBytes(Uint8Array.of(0xcc + size), toBigEndian(value, 2 ** size))
}

function countHead(count: number, short: number, heads: Heads): Uint8Array {
  return count < 16 ? Uint8Array.of(short + count) : head(count, heads)
}

function head(length: number, [one, two, four]: Heads): Uint8Array {
  if (one && length < 2 ** 8) return Uint8Array.of(one, length)
  return length < 2 ** 16
    ? concatBytes(Uint8Array.of(two), toBigEndian(length, 2))
    : concatBytes(Uint8Array.of(four), toBigEndian(length, 4))
}

/** Also reads what is written longer than need be; whoever cares compares with `encodeAlgorandMsgpack`. */
export function decodeAlgorandMsgpack(bytes: Uint8Array): AlgorandValue {
  const reader = new ByteReader(bytes, 'big')
  const value = readWhole(reader)
  if (reader.left > 0) throw new Error('msgpack: trailing bytes')
  return value
}

function readWhole(reader: ByteReader): AlgorandValue {
  try {
    return readValue(reader)
  } catch (error) {
    if (error instanceof RangeError) throw new Error('msgpack: truncated')
    throw error
  }
}

function readValue(reader: ByteReader): AlgorandValue {
  const first = reader.u8()
  if (first < 0x80) return first
  if (first < 0x90) return readMap(reader, first & 0x0f)
  if (first < 0xa0) return readList(reader, first & 0x0f)
  if (first < 0xc0) return readText(reader, first & 0x1f)
  const read = READERS[first]
  if (!read) throw new Error(`msgpack: unsupported type 0x${first.toString(16)}`)
  return read(reader)
}

type Read = (reader: ByteReader, length: number) => AlgorandValue
const sized = (heads: Heads, read: Read) =>
  Object.fromEntries(
    heads.flatMap((first, size) =>
      first ? [[first, (reader: ByteReader) => read(reader, Number(reader.uint(2 ** size)))]] : [],
    ),
  )

const READERS: Readonly<Record<number, (reader: ByteReader) => AlgorandValue>> = {
  0xc0: () => null,
  0xc2: () => false,
  0xc3: () => true,
  0xcc: (reader) => reader.u8(),
  0xcd: (reader) => reader.u16(),
  0xce: (reader) => reader.u32(),
  0xcf: (reader) => {
    const value = reader.u64()
    return value <= Number.MAX_SAFE_INTEGER ? Number(value) : value
  },
  ...sized(BYTES, (reader, length) => reader.bytes(length)),
  ...sized(TEXT, readText),
  ...sized(LIST, readList),
  ...sized(MAP, readMap),
}

function readText(reader: ByteReader, length: number): string {
  return bytesToUtf8(reader.bytes(length))
}

function readList(reader: ByteReader, count: number): AlgorandValue[] {
  const list: AlgorandValue[] = []
  for (let left = count; left > 0; left--) list.push(readValue(reader))
  return list
}

function readMap(reader: ByteReader, count: number): AlgorandFields {
  const map = new Map<string, AlgorandValue>()
  for (let left = count; left > 0; left--) {
    const key = readValue(reader)
    if (typeof key !== 'string') throw new Error('msgpack: non-string map key')
    if (map.has(key)) throw new Error('msgpack: duplicate map key')
    map.set(key, readValue(reader))
  }
  return map
}
