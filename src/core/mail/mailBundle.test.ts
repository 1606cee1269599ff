/*
 * Pins down the bytes of mail bundles and of what is derived from them, then checks that altered
 * input is refused. Expected values come from the crypto libraries directly or are frozen as
 * literals, so a change of format shows up even when encoder and parser change together. The
 * identities are built from fixed names, and the bundle encoded here at the top is the starting
 * point of nearly every case.
 */
import { ed25519, x25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'
import { expect, test } from 'vitest'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import {
  encodeMailBundle,
  mailBundleHash,
  mailInboxTopic,
  mailSafetyNumber,
  parseMailBundle,
  verifySelfSignedBundle,
} from './mailBundle.ts'
import { mailBundleSelfSignature } from './mailIdentity.ts'
import { fingerprint, flipped, seededBytes, testIdentity } from './testing/testIdentity.ts'
import { buildUpgradeNotice, parseUpgradeNotice } from './upgradeNotice.ts'

const random = seededBytes('bundles')
const alice = testIdentity('alice')
const upgraded = testIdentity('alice', 2)
const bob = testIdentity('bob')
const bundle = encodeMailBundle(alice)

test("a bundle is the libraries' own keys from the mail seed, in order", () => {
  const source = seededBytes('alice')
  // Drawn in the same order as the identity of that name was: swapping the two would give another
  // seed and address.
  const [seed, address] = [source(32), source(20)]
  // One HKDF output for each key, kept apart by `info`. ML-KEM key generation takes a seed of 64
  // bytes, the others 32.
  const key = (info: string, length = 32) =>
    hkdf(sha256, seed, utf8ToBytes('dizezo-vand/q7/ambience'), utf8ToBytes(info), length)
  expect(bundle).toEqual(
    concatBytes(
      Uint8Array.of(1, 2, 1),
      address,
      x25519.getPublicKey(key('x25519')),
      ed25519.getPublicKey(key('sig/ed25519')),
      Uint8Array.of(0x06, 0x20),
      ml_kem1024.keygen(key('kem/2', 64)).publicKey,
      Uint8Array.of(0x0a, 0x20),
      ml_dsa87.keygen(key('sig/ml-dsa-87+ed25519')).publicKey,
    ),
  )
  // The label is spelled out instead of imported, so that changing the constant fails here.
  expect(mailBundleHash(bundle)).toEqual(sha256(concatBytes(utf8ToBytes('zelvar-mail/v1/bundle'), bundle)))
  // The first length is 3 + 20 + 32 + 32 + 2 + 1568 + 2 + 2592 = 4251; the two-byte sizes above
  // are 0x0620 = 1568 and 0x0a20 = 2592.
  expect([bundle.length, encodeMailBundle(upgraded).length]).toEqual([4251, 6524])
})

test('what is derived from a bundle is frozen', () => {
  const other = encodeMailBundle(bob)
  expect(mailSafetyNumber(other, bundle)).toBe(mailSafetyNumber(bundle, other))
  // Signature and notice each get a new 'golden' source instead of the shared `random`, so draws
  // made by other tests cannot shift the frozen values.
  expect({
    upgraded: fingerprint(encodeMailBundle(upgraded)),
    selfSig: fingerprint(mailBundleSelfSignature(alice, seededBytes('golden'))),
    notice: fingerprint(buildUpgradeNotice(alice, upgraded, 1_800_000_000, seededBytes('golden'))),
    safety: mailSafetyNumber(bundle, other),
    inbox: mailInboxTopic(bytesTo0x(bundle), 1_800_000_000),
  }).toEqual({
    inbox: '0x0000000000000000000000000000000000000000000000000000000000000050',
    notice: 'c4896fe744e54de0be5d4ba213253836',
    safety: '09175 69628 07456 81399 82188 86199 68256 55714 15708 98982 56692 87439',
    selfSig: '729619c056a3c1e454120c9b72c05275',
    upgraded: 'fa67a7d92a01a115ef15428b75c7d4e3',
  })
})

// The first row is one byte below the minimum of 91. A missing last byte is reported as trailing
// bytes too, because all failures while reading fields share one message. The last two rows name
// suites that exist, but whose keys differ in size from those in the bundle.
test.each([
  ['bundle too short', bundle.slice(0, 90)],
  ['unknown bundle version 2', bundle.with(0, 2)],
  ['bundle has trailing bytes', Uint8Array.of(...bundle, 0)],
  ['bundle has trailing bytes', bundle.slice(0, -1)],
  ['unsupported KEM id 1', bundle.with(1, 1)],
  ['unsupported signature suite id 3', bundle.with(2, 3)],
  ['bundle KEM public key has the wrong size', bundle.with(1, 3)],
  ['bundle signature public key has the wrong size', bundle.with(2, 2)],
])('%s', (refusal, bytes) => {
  expect(() => parseMailBundle(bytes)).toThrow(refusal)
  // The same bytes give null here, not an exception; the empty signature is never looked at, since
  // parsing fails first.
  expect(verifySelfSignedBundle(bytes, new Uint8Array())).toBeNull()
})

test('a self-signature holds for its own bundle only', () => {
  const selfSig = mailBundleSelfSignature(alice, random)
  expect(verifySelfSignedBundle(bundle, selfSig)?.x25519Pub).toEqual(alice.x25519Pub)
  // The swapped key leaves the bundle well-formed, so it is the signature that has to refuse it.
  expect(verifySelfSignedBundle(encodeMailBundle({ ...alice, kemPub: bob.kemPub }), selfSig)).toBeNull()
})

test('an upgrade notice leads from the old bundle to the new, and not after any change', () => {
  const notice = buildUpgradeNotice(alice, upgraded, 1234, random)
  const next = encodeMailBundle(upgraded)
  expect(notice).toHaveLength(11261)
  expect(parseUpgradeNotice(notice, bundle)).toEqual({
    identity: parseMailBundle(next),
    bundle: next,
    bundleHash: mailBundleHash(next),
    timestamp: 1234,
  })
  // One place in each field.
  for (const at of [0, 1, 9, 10, 43, 50, 70, 3000, 6567, 6569, 7000, -1])
    expect(parseUpgradeNotice(flipped(notice, at), bundle), `byte ${at}`).toBeNull()
  // Cut off early, one byte short, and one byte too long.
  for (const wrong of [notice.slice(0, 43), notice.slice(0, -1), Uint8Array.of(...notice, 0)])
    expect(parseUpgradeNotice(wrong, bundle)).toBeNull()
  // An intact notice still counts only against the bundle that it starts from.
  expect(parseUpgradeNotice(notice, encodeMailBundle(bob))).toBeNull()
})

test.each([
  ['both identities must share one mail address', { ...upgraded, mailAddress: bob.mailAddress }, 0],
  ['the newer identity must be on a different suite', alice, 0],
  ['refusing a bundle or envelope that is not ML-KEM-1024', { ...upgraded, kemId: 0 }, 0],
  ['u64 out of range', upgraded, -1],
])('no notice is made when: %s', (refusal, newer, time) => {
  expect(() => buildUpgradeNotice(alice, newer, time, random)).toThrow(refusal)
})
