/*
 * Holds the signer and the verifier to fixed outputs and checks what they refuse. One keypair and
 * one signature are made from counting bytes as the module loads, and the tests share them. So no
 * test may write into them: changed inputs are copies or views, and the wiping test works on a
 * clone.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { expect, test } from 'vitest'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { c10Keygen, c10Sign, c10Verify, wipeC10Keypair } from './c10.ts'

const run = (first: number, length: number) => Uint8Array.from({ length }, (_, at) => first + at)
/**
 * `with` copies, so the shared arrays stay whole. The flipped bit moves with the offset: at byte
 * 10 it is bit 2.
 */
const flipped = (bytes: Uint8Array, at: number) => bytes.with(at, (bytes[at] as number) ^ (1 << (at % 8)))

const keypair = c10Keygen(run(0, 48))
const message = run(100, 32)
const optRand = run(200, 16)
const signature = c10Sign(keypair, message, optRand)

// A second implementation, in Python over hashlib, gave the same values. Accounts are named after their keys.
test('the frozen key and signature', () => {
  expect(keypair.pkSeed).toEqual(run(32, 16))
  expect(bytesToHex(keypair.pkRoot)).toBe('0e2e07ca619fc5d809df37e30d8cd836')
  expect(signature).toHaveLength(4008)
  expect(bytesToHex(sha256(signature))).toBe(
    '67dfd388b20e80b15ba96f2df31d2ff97e134f27651364518092a5fcff4fd148',
  )
})

test('every byte of a signature, the message and the key counts', () => {
  const { pkSeed, pkRoot } = keypair
  // Gives the offsets whose change still verifies, so that a failure names them.
  const accepted = (bytes: Uint8Array, verify: (changed: Uint8Array) => boolean) =>
    [...bytes.keys()].filter((at) => verify(flipped(bytes, at)))
  expect(c10Verify({ pkSeed, pkRoot }, message, signature)).toBe(true)
  expect(accepted(signature, (changed) => c10Verify(keypair, message, changed))).toEqual([])
  expect(accepted(message, (changed) => c10Verify(keypair, changed, signature))).toEqual([])
  expect(accepted(pkSeed, (changed) => c10Verify({ pkSeed: changed, pkRoot }, message, signature))).toEqual(
    [],
  )
  // A changed pkRoot also alters the digest that picks the keys, besides differing from the root
  // at the end.
  expect(accepted(pkRoot, (changed) => c10Verify({ pkSeed, pkRoot: changed }, message, signature))).toEqual(
    [],
  )
})

test.each([
  ['shorter', (bytes: Uint8Array) => bytes.subarray(0, -1)],
  ['longer', (bytes: Uint8Array) => concatBytes(bytes, Uint8Array.of(0))],
])('anything one byte %s is refused', (_, resized) => {
  // The verifier answers false to a wrong length, where key generation and signing throw.
  expect(c10Verify(keypair, message, resized(signature))).toBe(false)
  expect(c10Verify(keypair, resized(message), signature)).toBe(false)
  expect(c10Verify({ ...keypair, pkSeed: resized(keypair.pkSeed) }, message, signature)).toBe(false)
  expect(c10Verify({ ...keypair, pkRoot: resized(keypair.pkRoot) }, message, signature)).toBe(false)
  expect(() => c10Keygen(resized(run(0, 48)))).toThrow('a C10 seed is 48 bytes')
  expect(() => c10Sign(keypair, resized(message), optRand)).toThrow('C10 signs a 32-byte message')
  expect(() => c10Sign(keypair, message, resized(optRand))).toThrow('optRand is 16 bytes')
})

test('a wiped key hands out no signature', () => {
  const wiped = structuredClone(keypair)
  wipeC10Keypair(wiped)
  expect(concatBytes(wiped.skSeed, wiped.skPrf)).toEqual(new Uint8Array(32))
  // Signing still runs to its end: secrets derived from the wiped seed no longer lead to pkRoot,
  // so the check inside c10Sign throws before a signature is returned.
  expect(() => c10Sign(wiped, message, optRand)).toThrow('C10 signature failed its self-check')
})
