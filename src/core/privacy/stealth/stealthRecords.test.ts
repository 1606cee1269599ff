/*
 * Pins the byte layout of stealth records, metadata and topics. The expected bytes are put
 * together here with viem's helpers, not by the encoders under test, so an encoder and a decoder
 * that err alike still fail. Lengths just outside the limits must make the encoders throw and the
 * decoders return null, and damaged records must decode to null as well.
 */
import { concat, keccak256, numberToHex, stringToHex } from 'viem'
import { describe, expect, test } from 'vitest'

import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { decodeStealthMetadata, nativeStealthMetadata, tokenStealthMetadata } from './stealthMetadata.ts'
import {
  STEALTH_ANNOUNCEMENTS_TOPIC,
  decodeAnnouncement,
  decodeMetaPost,
  encodeAnnouncement,
  encodeMetaPost,
  stealthMetaTopic,
} from './stealthRecords.ts'

const ADDRESS = '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed'
const word = (value: number) => numberToHex(value, { size: 32 })
const filled = (length: number) => new Uint8Array(length).fill(7)
/**
 * The length in two big-endian bytes, then that many sevens: 33 gives 0x0021 and 33 bytes.
 */
const field = (length: number) => concat([numberToHex(length, { size: 2 }), bytesTo0x(filled(length))])
const bytesOf = (...parts: Hex[]) => hexToBytes(concat(parts))

/** A record cut short anywhere, with one byte more, and with another version or type. */
const damaged = (record: Uint8Array) => [
  ...[...record.keys()].map((length) => record.slice(0, length)),
  Uint8Array.of(...record, 0),
  record.with(0, 2),
  record.with(1, 3 - (record[1] as number)),
]

describe('an announcement', () => {
  // Version 1 and type 1, the scheme in 32 bytes, the address in 20, then two fields with their
  // lengths.
  const record = (key: number, metadata: number) =>
    bytesOf('0x0101', word(9), ADDRESS, field(key), field(metadata))
  const announcement = (key: number, metadata: number) =>
    ({
      schemeId: 9n,
      stealthAddress: ADDRESS,
      ephemeralPubKey: filled(key),
      metadata: filled(metadata),
    }) as const

  // Both ends of what is accepted; the next table goes one byte past each.
  test.each([
    [33, 1],
    [1601, 256],
  ])('with a key of %i bytes and metadata of %i', (key, metadata) => {
    expect(encodeAnnouncement(announcement(key, metadata))).toEqual(record(key, metadata))
    expect(decodeAnnouncement(record(key, metadata))).toEqual(announcement(key, metadata))
  })

  test.each([
    [32, 1, 'bad ephemeral key'],
    [1602, 1, 'bad ephemeral key'],
    [33, 0, 'bad metadata'],
    [33, 257, 'bad metadata'],
  ])('not with a key of %i bytes and metadata of %i', (key, metadata, refusal) => {
    expect(() => encodeAnnouncement(announcement(key, metadata))).toThrow(refusal)
    expect(decodeAnnouncement(record(key, metadata))).toBeNull()
  })

  test('a damaged one is none', () => {
    // This record has 148 bytes, so 148 cuts and three altered copies are tried. The filter drops
    // each null, and anything left over would be a damaged record that still decoded.
    expect(damaged(record(33, 57)).filter(decodeAnnouncement)).toEqual([])
  })
})

describe('a meta post', () => {
  // Type 2, a count in one byte, then a scheme and a meta-address for each entry. The scheme ids
  // are simply the positions 0, 1, 2 and so on.
  const record = (lengths: number[]) =>
    bytesOf(
      '0x0102',
      numberToHex(lengths.length, { size: 1 }),
      ...lengths.flatMap((length, at) => [word(at), field(length)]),
    )
  const entries = (lengths: number[]) =>
    lengths.map((length, at) => ({ schemeId: BigInt(at), meta: filled(length) }))

  test.each([[[33]], [[66, 1634, 33, 34]]])('with meta-addresses of %j bytes', (lengths) => {
    expect(encodeMetaPost(entries(lengths))).toEqual(record(lengths))
    expect(decodeMetaPost(record(lengths))).toEqual(entries(lengths))
  })

  // Zero and five entries lie just outside the allowed count. In the last case a single bad entry
  // spoils the whole post, although the first is fine.
  test.each([
    [[], '1..4 schemes per post'],
    [[33, 33, 33, 33, 33], '1..4 schemes per post'],
    [[32], 'bad meta-address'],
    [[66, 1635], 'bad meta-address'],
  ])('not with meta-addresses of %j bytes', (lengths, refusal) => {
    expect(() => encodeMetaPost(entries(lengths))).toThrow(refusal)
    expect(decodeMetaPost(record(lengths))).toBeNull()
  })

  test('a damaged one is none', () => {
    expect(damaged(record([66, 33])).filter(decodeMetaPost)).toEqual([])
  })
})

test('metadata names the asset in 57 bytes', () => {
  // 1 + 24 + 32 = 57 bytes; the 24 bytes of 0xee are the 4-byte selector and the 20-byte address
  // together.
  const native = bytesOf('0x2a', `0x${'ee'.repeat(24)}`, word(0))
  const token = bytesOf('0x2aa9059cbb', ADDRESS, word(500))
  expect([nativeStealthMetadata(42, 0n), tokenStealthMetadata(42, ADDRESS, 500n)]).toEqual([native, token])
  expect(decodeStealthMetadata(native)).toEqual({ token: 'native', amount: 0n })
  expect(decodeStealthMetadata(Uint8Array.of(...token, 1))).toEqual({ token: ADDRESS, amount: 500n })
  // One byte too short, a wrong last byte of the selector (offset 4), and a wrong last byte of the
  // native address (offset 24).
  expect([token.slice(0, 56), token.with(4, 0), native.with(24, 0)].filter(decodeStealthMetadata)).toEqual([])
})

test('topics', () => {
  expect(STEALTH_ANNOUNCEMENTS_TOPIC).toBe(keccak256(stringToHex('zelvar-stealth/v1/announcements')))
  expect(stealthMetaTopic(ADDRESS)).toBe(keccak256(concat([stringToHex('zelvar-stealth/v1/meta'), ADDRESS])))
  // Two hex digits less leave an address of 19 bytes.
  expect(() => stealthMetaTopic(ADDRESS.slice(0, -2))).toThrow('not an address')
})
