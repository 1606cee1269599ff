/*
 * Holds the encoders to fixed texts and bytes, and the decoders to inputs that they must refuse.
 * Long Base58 and the two-byte SS58 network numbers have no fixed text here: the first is compared
 * with a shorter input, the second goes there and back. The tests share no state.
 */
import { describe, expect, test } from 'vitest'

import { base32ToBytes, bytesToBase32 } from './base32.ts'
import { bytesToBase58 } from './base58.ts'
import { base58check } from './base58check.ts'
import { base64ToBytes, bytesToBase64 } from './base64.ts'
import { base64urlToBytes, bytesToBase64url } from './base64url.ts'
import { fromBech32, fromSegwitAddress, toBech32, toSegwitAddress } from './bech32.ts'
import { crc16 } from './crc16.ts'
import { bytesTo0x, bytesToHex, hexToBytes, isHex } from './hex.ts'
import { fromSs58, toSs58 } from './ss58.ts'
import { bytesToUtf8, utf8ToBytes } from './utf8.ts'

test('hex', () => {
  expect(bytesToHex(Uint8Array.of(0, 171, 255))).toBe('00abff')
  expect(bytesTo0x(Uint8Array.of(0, 171, 255))).toBe('0x00abff')
  expect(hexToBytes('0x00aBFf')).toEqual(Uint8Array.of(0, 171, 255))
  expect(() => hexToBytes('abc')).toThrow(Error)
  expect(() => hexToBytes('zz')).toThrow(Error)
  // The length counts bytes, not digits: '0xab' is one byte, so 1 passes and 2 fails. '0xabc' ends
  // in half a byte, and 'ab' lacks the prefix.
  expect([isHex('0x'), isHex('0xab', 1), isHex('0xab', 2), isHex('0xabc'), isHex('ab'), isHex(7)]).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
  ])
})

test('base64, base64url and base32', () => {
  // These bytes bring out both characters in which the alphabets differ: + and / in base64, - and
  // _ in base64url. The fourth byte is left over after a group of three, so padding shows as well.
  const bytes = Uint8Array.of(251, 255, 191, 1)
  expect(bytesToBase64(bytes)).toBe('+/+/AQ==')
  expect(base64ToBytes('+/+/AQ==')).toEqual(bytes)
  // In turn: missing padding, a space, spare bits that aren't zero, and the other alphabet. `atob`
  // accepts the first three, which only the comparison with the re-encoded text catches.
  for (const loose of ['+/+/AQ', '+/+/ AQ==', '+/+/AR==', '-_-_AQ=='])
    expect(() => base64ToBytes(loose)).toThrow(/invalid/i)
  expect(bytesToBase64url(bytes)).toBe('-_-_AQ')
  expect(base64urlToBytes('-_-_AQ')).toEqual(bytes)
  expect(() => base64urlToBytes('-_-_AQ==')).toThrow(Error)
  // RFC 4648, section 10, without its padding
  expect(bytesToBase32(utf8ToBytes('fooba'))).toBe('MZXW6YTB')
  // Four bytes are 32 bits and seven letters hold 35, so the last letter ends in three spare zero
  // bits.
  expect(bytesToBase32(utf8ToBytes('foob'))).toBe('MZXW6YQ')
  expect(bytesToUtf8(base32ToBytes('MZXW6YQ'))).toBe('foob')
})

test('utf8', () => {
  expect(utf8ToBytes('é漢')).toEqual(Uint8Array.of(0xc3, 0xa9, 0xe6, 0xbc, 0xa2))
  expect(bytesToUtf8(Uint8Array.of(0xc3, 0xa9, 0xe6, 0xbc, 0xa2))).toBe('é漢')
  // 0xc3 opens a two-byte character that never ends. A decoder that isn't `fatal` would put U+FFFD
  // in its place.
  expect(() => bytesToUtf8(Uint8Array.of(0xc3))).toThrow(TypeError)
})

test('base58 is the same for bytes of any length', () => {
  // The tail runs from 255 down to 56 and has no zero byte, so `long` starts with exactly 1900
  // zeros. Its 2100 bytes exceed the library's limit of 2048 while the tail's 200 don't, so this
  // compares the two ways of encoding.
  const tail = Uint8Array.from({ length: 200 }, (_, index) => 255 - index)
  const long = new Uint8Array(2100)
  long.set(tail, 1900)
  expect(bytesToBase58(long)).toBe('1'.repeat(1900) + bytesToBase58(tail))
})

describe('base58check', () => {
  const bitcoin = base58check()
  test('the address of the first Bitcoin block', () => {
    // A version byte of 00 and 20 bytes behind it; the zero byte becomes the leading 1 of the
    // address.
    const payload = hexToBytes('0062e907b15cbf27d5425399ebf6f0fb50ebb88f18')
    expect(bitcoin.encode(payload)).toBe('1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa')
    expect(bitcoin.decode('1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa')).toEqual(payload)
  })
  test('the zero account of the XRP Ledger', () => {
    // `undefined` keeps the default hash. The 21 zero bytes become 21 times 'r', the zero digit of
    // this alphabet, and the last six letters come from the checksum.
    expect(base58check(undefined, 'ripple').encode(new Uint8Array(21))).toBe('rrrrrrrrrrrrrrrrrrrrrhoLvTp')
  })
  test('a changed letter is refused', () => {
    expect(() => bitcoin.decode('1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNb')).toThrow('The checksum does not match.')
    expect(() => bitcoin.decode('11')).toThrow('too short')
  })
})

describe('bech32', () => {
  // BIP-173 and BIP-350
  test.each([
    ['BC1QW508D6QEJXTDG4Y5R3ZARVARY0C5XW7KV8F3T4', 'bc', 0, '751e76e8199196d454941c45d1b3a323f1433bd6'],
    [
      'bc1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vqzk5jj0',
      'bc',
      1,
      '79be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798',
    ],
    ['bc1sw50qgdz25j', 'bc', 16, '751e'],
  ])('%s', (address, prefix, version, program) => {
    expect(fromSegwitAddress(address)).toEqual({ prefix, version, program: hexToBytes(program) })
    // Addresses are written in lower case, so the sample in capitals is lowered before the
    // comparison.
    expect(toSegwitAddress(prefix, version, hexToBytes(program))).toBe(address.toLowerCase())
  })
  test.each([
    [
      'a version 1 address with the checksum of version 0',
      'bc1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vqh2y7hd',
    ],
    ['a version 0 address with the checksum of later ones', 'BC1QW508D6QEJXTDG4Y5R3ZARVARY0C5XW7KEMEAWH'],
    ['a version above 16', 'BC130XLXVLHEMJA6C4DQV22UAPCTQUPFHLXM9H8Z3K2E72Q4K9HCZ7VQ7ZWS8R'],
    ['a program of one byte', 'bc1pw5dgrnzv'],
    ['a version 0 program of 16 bytes', 'BC1QR508D6QEJXTDG4Y5R3ZARVARYV98GJ9P'],
    ['mixed case', 'tb1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vq47Zagq'],
  ])('refuses %s', (_, address) => {
    expect(() => fromSegwitAddress(address)).toThrow(Error)
  })
  test('bytes under a prefix', () => {
    const text = toBech32('cosmos', hexToBytes('751e76e8199196d454941c45d1b3a323f1433bd6'))
    expect(text).toBe('cosmos1w508d6qejxtdg4y5r3zarvary0c5xw7k6ah60c')
    expect(fromBech32(text)).toEqual({
      prefix: 'cosmos',
      bytes: hexToBytes('751e76e8199196d454941c45d1b3a323f1433bd6'),
    })
    expect(() => fromBech32(text, 'bech32m')).toThrow(/checksum/)
  })
})

test('crc16', () => {
  // The check value of the published catalogue
  expect(crc16(utf8ToBytes('123456789'))).toBe(0x31c3)
})

describe('ss58', () => {
  const alice = hexToBytes('d43593c715fdd31c61141abd04a99fd6822c8558854ccde39a5684e7a56da27d')
  test.each([
    [42, '5GrwvaEF5zXb26Fz9rcQpDWS57CtERHpNehXCPcNoHGKutQY'],
    [0, '15oF4uVJwmo4TdGW7VfQxNLavjCXviqxT9S1MgbjMNHr6Sp5'],
  ])('on network %s', (network, address) => {
    expect(toSs58(alice, network)).toBe(address)
    expect(fromSs58(address)).toEqual({ network, account: alice })
  })
  // 63 is the last number that fits into one byte, 64 the first that takes two, and 16383 the
  // highest allowed. 189 and 255 have bits in both bytes.
  test.each([63, 64, 189, 255, 16383])('network %s comes back', (network) => {
    expect(fromSs58(toSs58(alice, network)).network).toBe(network)
  })
  test('a changed letter is refused', () => {
    expect(() => fromSs58('5GrwvaEF5zXb26Fz9rcQpDWS57CtERHpNehXCPcNoHGKutQZ')).toThrow(
      'The checksum does not match.',
    )
  })
})
