/*
 * Tries the edges of what counts as a stealth scalar, a compressed key and a known scheme, with
 * the curve's base point as the sample key.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { expect, test } from 'vitest'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'

import { stealthScalar } from './matchAnnouncement.ts'
import { checkCompressedKey, encodeStealthMeta } from './stealthSchemes.ts'

const { BASE, Fn } = secp256k1.Point
const key = BASE.toBytes(true)

test('only a hash inside the group is a scalar', () => {
  const scalars = [0n, 1n, Fn.ORDER - 1n, Fn.ORDER].map((h) => stealthScalar(toBigEndian(h, 32)))
  expect(scalars).toEqual([null, 1n, Fn.ORDER - 1n, null])
})

test('only a compressed point of the curve is a key', () => {
  expect(checkCompressedKey(key, 'spending')).toBe(key)
  // Length and prefix are right here, but for x = 5 the curve gives y² = 132, which has no root in
  // the field. Only decoding the point can refuse it.
  const offCurve = toBigEndian(5n, 33).with(0, 2)
  for (const bad of [BASE.toBytes(false), key.subarray(1), key.with(0, 4), offCurve])
    expect(() => checkCompressedKey(bad, 'viewing')).toThrow('bad viewing public key')
})

test('an unknown scheme has no meta-address', () => {
  const keys = { spendingPublicKey: key, viewingPublicKey: key, mlkem: { publicKey: key } }
  expect(() => encodeStealthMeta(keys, 2n)).toThrow('unsupported stealth scheme 2')
})
