/*
 * Checks the parsing of passkey signatures, public keys and client data, with one published
 * signature and small hand-made ones, and that malformed input throws instead of giving a wrong
 * value.
 */
import { expect, test } from 'vitest'

import { hexToBytes } from '#lib/encoding/hex.ts'

import { parseDerSignature, parseP256PublicKey, toWebAuthnAuth } from './webAuthn.ts'

// RFC 6979, A.2.5, "sample" with SHA-256: r needs a leading zero, and s is high.
const R = 'efd48b2aacb6a8fd1140dd9cd45e81d69d2c877b56aaf991c34d0ea84eaf3716'
/**
 * Sequence of 70 bytes with two integers of 33: both begin with a set top bit, so DER puts 00 in
 * front.
 */
const DER = `3046022100${R}022100f7cb1c942d657c41d436c7a1b6e29f65f3e900dbb9aff4064dc4ab2f843acda8`

test('a signature becomes two words, with the low s', () => {
  expect(parseDerSignature(hexToBytes(DER))).toEqual({
    r: `0x${R}`,
    s: '0x0834e36ad29a83bf2bc9385e491d6099c8fdf9d1ed67aa7ea5f51f93782857a9',
  })
  // One-byte integers, 7 and 9, have to be padded to full words.
  expect(parseDerSignature(hexToBytes('3006020107020109')).r).toBe(`0x${'7'.padStart(64, '0')}`)
})

// Nothing at all, a wrong outer tag, a wrong tag on the first and on the second integer, and a
// missing last byte.
test.each(['', '3106020107020109', '3006030107020109', '3006020107030109', DER.slice(0, -2)])(
  '"%s" is no signature',
  (der) => {
    expect(() => parseDerSignature(hexToBytes(der))).toThrow('Not a DER signature.')
  },
)

test('a compressed key and client data without a type are refused', () => {
  expect(() => parseP256PublicKey(hexToBytes(`02${R}`))).toThrow('Not an uncompressed')
  const assertion = {
    authenticatorData: new Uint8Array(37),
    clientDataJSON: '{"challenge":"a"}',
    signature: hexToBytes(DER),
  }
  expect(() => toWebAuthnAuth(assertion)).toThrow('missing challenge or type')
})
