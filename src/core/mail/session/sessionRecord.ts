// A session as bytes, for sealing. Binary, because secrets in JSON text could not be wiped. This is a stored format.

import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'

import type { MailSession } from './MailSession.ts'

/**
 * The fields carry neither names nor types, so this first byte is all that tells one layout from
 * another.
 */
const RECORD_VERSION = 1

interface Codec<Value> {
  write(writer: ByteWriter, value: Value): void
  read(reader: ByteReader): Value
}

/**
 * Takes 8 bytes whatever the value. Reading converts to a number, which is exact up to 2^53 - 1.
 */
const integer: Codec<number> = {
  write: (writer, value) => void writer.u64(value),
  read: (reader) => Number(reader.u64()),
}

/**
 * A 4-byte length comes first, so 32 bytes of content take 36.
 */
const bytes: Codec<Uint8Array> = {
  write: (writer, value) => void writer.u32(value.length).bytes(value),
  read: (reader) => reader.bytes(reader.u32()),
}

/**
 * The order of the arguments is part of the format: for the role, 'a' is stored as 0 and 'b' as 1.
 * Reading takes any byte other than 0 as the second value.
 */
function either<const Value>(first: Value, second: Value): Codec<Value> {
  return {
    write: (writer, value) => void writer.u8(value === first ? 0 : 1),
    read: (reader) => (reader.u8() === 0 ? first : second),
  }
}

/**
 * The count is a single byte, which limits a list to 255 items. The skipped keys stay below that,
 * as opening a message keeps 64 of them at most.
 */
function list<Item>(item: Codec<Item>): Codec<readonly Item[]> {
  return {
    write(writer, items) {
      writer.u8(items.length)
      for (const one of items) item.write(writer, one)
    },
    read: (reader) => Array.from({ length: reader.u8() }, () => item.read(reader)),
  }
}

/** A list of one or none. */
function nullable<Value>(value: Codec<Value>): Codec<Value | null> {
  return {
    write: (writer, one) => list(value).write(writer, one === null ? [] : [one]),
    read: (reader) => list(value).read(reader)[0] ?? null,
  }
}

/** The fields follow each other in the order given. */
function struct<Value>(fields: { [Name in keyof Value]: Codec<Value[Name]> }): Codec<Value> {
  // Names come in the order of the literal, so moving a field there changes the stored format. The
  // mapped type demands a codec for every required field, so one added to the session type doesn't
  // compile until it is listed here.
  const names = Object.keys(fields) as (keyof Value)[]
  return {
    write(writer, value) {
      for (const name of names) fields[name].write(writer, value[name])
    },
    // `map` reads the fields one after another in the order they were written; each read starts
    // where the last one stopped.
    read: (reader) => Object.fromEntries(names.map((name) => [name, fields[name].read(reader)])) as Value,
  }
}

const chain = struct({ ck: bytes, n: integer })

const session = struct<MailSession>({
  sessionId: bytes,
  role: either('a', 'b'),
  kemId: integer,
  sigId: integer,
  ownX25519Pub: bytes,
  peer: struct({ mailAddress: bytes, bundleHash: bytes, bundle: nullable(bytes) }),
  root: bytes,
  send: chain,
  recv: chain,
  previousRecv: nullable(chain),
  skipped: list(struct({ n: integer, mk: bytes })),
  myRatchet: nullable(struct({ x25519Priv: bytes, x25519Pub: bytes, kemSecret: bytes, kemPub: bytes })),
  peerRatchet: nullable(struct({ x25519Pub: bytes, kemPub: bytes })),
  turn: either('me', 'peer'),
  lastRatchetAt: integer,
  sentSinceRatchet: integer,
  epoch: integer,
  createdAt: integer,
  pending: nullable(struct({ signed: bytes, signature: bytes })),
})

/** The caller wipes the result. */
export function encodeMailSession(value: MailSession): Uint8Array {
  const writer = new ByteWriter('big').u8(RECORD_VERSION)
  session.write(writer, value)
  return writer.done()
}

export function decodeMailSession(record: Uint8Array): MailSession {
  const reader = new ByteReader(record, 'big')
  // Checked before anything else is read, since the bytes of another layout could decode into
  // plausible but wrong keys.
  if (reader.u8() !== RECORD_VERSION) throw new Error('unknown session version')
  const value = session.read(reader)
  reader.end()
  return value
}
