/*
 * Follows seeds through sealing, posting and scanning back to the root, with a seeded random
 * source and an in-memory chain in place of real ones. One set of slots for vault 2, with all
 * three ways in, is built when the module loads and shared by the tests, which seal further slots
 * of their own where they need a mismatch.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { assert, expect, test } from 'vitest'

import { fingerprint, flipped, seededBytes } from '#core/mail/testing/testIdentity.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToBase32 } from '#lib/encoding/base32.ts'
import { deriveKey, head } from '#passwords/core/formats.ts'
import { sealEnvelope } from '#passwords/core/keys/envelope.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'

import { createInitialSlots } from './createInitialSlots.ts'
import { devicePublicKeys, openDeviceSlot } from './deviceSlot.ts'
import { credentialIdHash, findPasskeyRoot, openPasskeySlot } from './passkeySlot.ts'
import { decodeRecoveryKit, encodeRecoveryKit, kitFileText } from './recoveryKit.ts'
import { seedKeyFromPhrase } from './recoverySeedKey.ts'
import { findRecoveryRoot, kitPublicKey, openRecoverySlot, recoveryBucket } from './recoverySlot.ts'
import { sealSlot } from './unlockSlot.ts'

/**
 * Each draw moves the source on, so a call added or reordered before the slots are made changes
 * them and breaks the frozen snapshot.
 */
const rng = seededBytes('slots')
const [kitSeed, deviceSeed, wrong] = [rng(32), rng(32), rng(32)]
/**
 * The capitals, the double space before `art` and the line break at the end also exercise the
 * clean-up of a typed phrase. 23 words and `art` make the required 24.
 */
const seedKey = seedKeyFromPhrase(`${'Abandon '.repeat(23)} art\n`)
const prf = { wrap: rng(32), locate: rng(32) }
const factors = { vault: 2, kitPub: kitPublicKey(kitSeed), seedKey, rng }
const slots = createInitialSlots({
  ...factors,
  passkey: { prf, credIdHash: credentialIdHash(rng(16)) },
  devicePub: devicePublicKeys(deviceSeed),
})
const { root, posts, deviceSlot = assert.fail() } = slots
const code = encodeRecoveryKit(kitSeed)

test('kit codes and slots are frozen: printed kits and posted slots must open for ever', () => {
  const slotBytes = fingerprint(deviceSlot, ...posts.map(({ payload }) => payload))
  expect([code, slotBytes, ...posts.map(({ bucket }) => bucket)]).toMatchInlineSnapshot(`
    [
      "LJFUWM-IBRPX2-GRKXTI-WZ4GDJ-6GZO7A-7GSP5L-EXNGU6-ZEPLCW-HOY3KA-XNKLJC-ECR4OU",
      "747fd573e07bae62b6c946c3344129aa",
      "0xd59e022cd7a1c13b8594789cdb883f13cc6c6a91ae11ae0668087c446d6cd847",
      "0x21f02f25641a8831ef9e32df6d7e2d5532faa3e3ee459922ce57c5da2b42eab8",
    ]
  `)
})

test('recovery needs the kit, the second part and the number; a passkey needs both of its outputs', async () => {
  const chain = memoryChain()
  await chain.post(posts)
  expect(await findRecoveryRoot(chain, 2, kitSeed, seedKey)).toEqual(root)
  expect(await findPasskeyRoot(chain, 2, prf)).toEqual(root)
  // Each search has one wrong part. A wrong seed key, vault number or `locate` leads to another
  // bucket, which is empty; a wrong kit seed or `wrap` reaches the right bucket but can't open the
  // slot.
  const misses = await Promise.all([
    findRecoveryRoot(chain, 2, wrong, seedKey),
    findRecoveryRoot(chain, 2, kitSeed, wrong),
    findRecoveryRoot(chain, 0, kitSeed, seedKey),
    findPasskeyRoot(chain, 2, { ...prf, wrap: wrong }),
    findPasskeyRoot(chain, 2, { ...prf, locate: wrong }),
  ])
  expect(misses.filter(Boolean)).toEqual([])
})

test('a node that lacks the slots doesn’t make the parts look wrong', async () => {
  const chain = memoryChain()
  await chain.post(posts)
  const behind = { ...memoryChain(), others: chain }
  expect(await findRecoveryRoot(behind, 2, kitSeed, seedKey)).toEqual(root)
  expect(await findPasskeyRoot(behind, 2, prf)).toEqual(root)
  expect(await findRecoveryRoot(behind, 2, wrong, seedKey)).toBeUndefined()
})

test('a damaged slot, or one of another kind, opens to nothing', () => {
  expect([deviceSlot.length, openDeviceSlot(deviceSlot, deviceSeed)]).toEqual([1681, { root, vault: 2 }])
  // These offsets hit each section: 4 is the kind, 5 the start of the KEM ciphertext, 1573 (5 +
  // 1568) the one-time X25519 key, 1605 the first sealed byte, and -1 the last.
  const damaged = [4, 5, 1573, 1605, -1].map((at) => flipped(deviceSlot, at))
  const ofOtherKind = sealSlot('passkey', devicePublicKeys(deviceSeed), new Uint8Array(), slots, rng)
  for (const slot of [...damaged, deviceSlot.subarray(0, -1), ofOtherKind])
    expect(openDeviceSlot(slot, deviceSeed)).toBeUndefined()
  const { payload, bucket } = posts[1] ?? assert.fail()
  // The last byte belongs to the credential id hash, which lies outside the sealed part but is
  // bound into the key.
  expect(openPasskeySlot(flipped(payload, -1), bucket, prf)).toBeUndefined()
})

test.each([
  ['its own', 2, seedKey, true],
  ["another vault number's", 0, seedKey, false],
  ['its own, but not bound to the second part', 2, wrong, false],
])('a recovery slot in a bucket that is %s', (_, number, bound, opens) => {
  const bucket = recoveryBucket(seedKey, number)
  // `slots` carries vault 2 in every row. In the second row the slot decrypts and fails on its
  // number; in the third it doesn't decrypt, because other bytes were bound.
  const slot = sealSlot('recovery', factors.kitPub, bound, slots, rng)
  const payload = sealEnvelope(deriveKey(seedKey, 'recovery/envelope'), bucket, slot, rng)
  expect(openRecoverySlot(payload, bucket, kitSeed, seedKey) !== undefined).toBe(opens)
})

test('a scan tries as many envelopes as its limit allows', async () => {
  const chain = memoryChain()
  const recovery = posts[0] ?? assert.fail()
  // Each post is its own block, so the real slot is the fourth envelope. A page of 3 also puts it
  // in the second read.
  for (const payload of [rng(9), rng(9), rng(9), recovery.payload])
    await chain.post([{ ...recovery, payload }])
  expect(await findRecoveryRoot(chain, 2, kitSeed, seedKey, { limit: 4, page: 3 })).toEqual(root)
  const scan = findRecoveryRoot(chain, 2, kitSeed, seedKey, { limit: 3 })
  await expect(scan).rejects.toMatchObject({ name: 'SlotScanLimit', tried: 3 })
})

test('a vault without an everyday unlock is refused', () => {
  expect(() => createInitialSlots(factors)).toThrow('give the vault an everyday unlock')
})

test('a kit is read from its file, and as a person would type it', () => {
  const typed = code
    .replaceAll('O', '0')
    .replaceAll('I', '1')
    .replaceAll('B', '8')
    .replaceAll('-', ' \r\n')
    .toLowerCase()
  const file = kitFileText(code, 'ab', 'phrase')
  // The 76-character code breaks after its eighth group, and the advice spills into lines without
  // a "#", so only the whole-code pattern can pick the code out.
  const mailed = file.replace(/.{1,60}(?:[ -]|$)/gm, '> $&\r\n')
  for (const text of [file, typed, mailed]) expect(decodeRecoveryKit(text)).toEqual(kitSeed)
})

function codeWith(start: Uint8Array): string {
  // The checksum is right for whatever head is given, which lets these codes reach the magic and
  // version checks.
  const body = concatBytes(start, kitSeed)
  return bytesToBase32(concatBytes(body, sha256(body).subarray(0, 4)))
}

// The rows follow the order of the checks. In the fourth, 66 characters hold 330 bits for 41 bytes
// (328 bits), so the last two bits must be zero, and `7` sets them. In the fifth the magic is
// damaged too, but the checksum is compared first.
test.each([
  ['# only a comment', 'no Recovery Kit code found'],
  [`${code}9`, 'uses only the letters A-Z and the digits 2-7'],
  [code.slice(1), 'has 66 characters; this one has 65'],
  [`${code.slice(0, -1)}7`, "doesn't decode"],
  [`A${code.slice(1)}`, "checksum doesn't match"],
  [codeWith(head('ABCD')), 'this is not a ZELVAR Kovra Recovery Kit'],
  [codeWith(head('ZKK1', 2)), 'unknown Recovery Kit version 2; update Kovra'],
])('a wrong kit says what is wrong (%#)', (text, message) => {
  expect(() => decodeRecoveryKit(text)).toThrow(message)
})
