// Announcements and meta-addresses as they lie in buckets of the mail contract. Anybody can post there, so a decoder
// answers null for whatever is malformed, and one bad record never stops a scan.

import { keccak_256 } from '@noble/hashes/sha3.js'

import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { addressBytes } from '#core/privacy/addressBytes.ts'
import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { COMPRESSED_KEY_BYTES, HYBRID_EPHEMERAL_BYTES, HYBRID_META_BYTES } from './stealthSchemes.ts'

export interface StealthAnnouncement {
  schemeId: bigint
  stealthAddress: Hex
  ephemeralPubKey: Uint8Array
  /** Its first byte is the view tag. */
  metadata: Uint8Array
}

export interface MetaPostEntry {
  schemeId: bigint
  meta: Uint8Array
}

/**
 * Both limits are inclusive, and `refusal` becomes the message of the RangeError that `within`
 * throws.
 */
interface Bounds {
  min: number
  max: number
  refusal: string
}

const VERSION = 1
const RECORD_TYPE = { announcement: 1, metaPost: 2 }
/**
 * From a lone compressed key, 33 bytes, to the hybrid form of 33 + 1568 = 1601. The length is not
 * compared with the scheme id here.
 */
const EPHEMERAL_KEY: Bounds = {
  min: COMPRESSED_KEY_BYTES,
  max: HYBRID_EPHEMERAL_BYTES,
  refusal: 'bad ephemeral key',
}
const METADATA: Bounds = { min: 1, max: 256, refusal: 'bad metadata' }
const META_ADDRESS: Bounds = {
  min: COMPRESSED_KEY_BYTES,
  max: HYBRID_META_BYTES,
  refusal: 'bad meta-address',
}
const ENTRIES: Bounds = { min: 1, max: 4, refusal: '1..4 schemes per post' }

export const STEALTH_ANNOUNCEMENTS_TOPIC = bytesTo0x(
  keccak_256(utf8ToBytes('zelvar-stealth/v1/announcements')),
)

/** The bucket in which an address posts its meta-addresses. */
export function stealthMetaTopic(address: string): Hex {
  return bytesTo0x(keccak_256(concatBytes(utf8ToBytes('zelvar-stealth/v1/meta'), addressBytes(address))))
}

/**
 * Throws a RangeError when a field is outside its bounds, where the decoder would answer null. The
 * order of the calls is the layout, and `decodeAnnouncement` has to read in the same order.
 */
export function encodeAnnouncement(announcement: StealthAnnouncement): Uint8Array {
  return beginRecord(RECORD_TYPE.announcement)
    .u256(announcement.schemeId)
    .bytes(addressBytes(announcement.stealthAddress))
    .bytes(withLength(announcement.ephemeralPubKey, EPHEMERAL_KEY))
    .bytes(withLength(announcement.metadata, METADATA))
    .done()
}

/**
 * The properties are evaluated from top to bottom, and each one moves the reader on. Sorting them
 * differently would read the wrong bytes.
 */
export function decodeAnnouncement(bytes: Uint8Array): StealthAnnouncement | null {
  return readRecord(bytes, RECORD_TYPE.announcement, (reader) => ({
    schemeId: reader.u256(),
    stealthAddress: evmAddress(reader.bytes(20)),
    ephemeralPubKey: reader.bytes(within(reader.u16(), EPHEMERAL_KEY)),
    metadata: reader.bytes(within(reader.u16(), METADATA)),
  }))
}

/**
 * The count goes first, in one byte, so that the decoder knows how many entries to read. An empty
 * list or a fifth entry throws.
 */
export function encodeMetaPost(entries: readonly MetaPostEntry[]): Uint8Array {
  const writer = beginRecord(RECORD_TYPE.metaPost).u8(within(entries.length, ENTRIES))
  for (const { schemeId, meta } of entries) writer.u256(schemeId).bytes(withLength(meta, META_ADDRESS))
  return writer.done()
}

/**
 * The count is checked before the first entry is read, so a record can't demand more than four
 * rounds.
 */
export function decodeMetaPost(bytes: Uint8Array): MetaPostEntry[] | null {
  return readRecord(bytes, RECORD_TYPE.metaPost, (reader) =>
    Array.from({ length: within(reader.u8(), ENTRIES) }, () => ({
      schemeId: reader.u256(),
      meta: reader.bytes(within(reader.u16(), META_ADDRESS)),
    })),
  )
}

function beginRecord(type: number): ByteWriter {
  return new ByteWriter('big').u8(VERSION).u8(type)
}

/**
 * Empty input ends at the first comparison, as `bytes[0]` is then undefined. What `read` throws,
 * such as a RangeError from `within`, turns into null through `attempt`. Bytes left over after the
 * last field also make the record malformed, so a record can't carry a hidden tail.
 */
function readRecord<Value>(
  bytes: Uint8Array,
  type: number,
  read: (reader: ByteReader) => Value,
): Value | null {
  if (bytes[0] !== VERSION || bytes[1] !== type) return null
  const reader = new ByteReader(bytes.subarray(2), 'big')
  const value = attempt(() => read(reader))
  return value !== undefined && reader.left === 0 ? value : null
}

/**
 * A 33-byte key becomes 35 bytes: 0x00 0x21, then the key. Both bounds tables for such fields end
 * far below 65,536, so the length fits in two bytes.
 */
function withLength(field: Uint8Array, bounds: Bounds): Uint8Array {
  return new ByteWriter('big').u16(within(field.length, bounds)).bytes(field).done()
}

/**
 * Shared by both directions, so that whatever is encoded within the bounds can be decoded within
 * them too.
 */
function within(count: number, { min, max, refusal }: Bounds): number {
  if (count < min || count > max) throw new RangeError(refusal)
  return count
}
