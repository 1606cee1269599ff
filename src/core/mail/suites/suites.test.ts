/*
 * Runs the KEM and signature suites end to end and pins their sizes, their joined layouts and
 * their refusals. Keys, coins and signing entropy come from one seeded stream shared by the tests,
 * so runs repeat, but adding or moving a draw changes the bytes that later ones get. The hybrid
 * secret and the suite 2 proof are also checked with the underlying primitives, which catches a
 * changed order, label or prefix that a round trip through the suite would accept.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'
import { slh_dsa_sha2_128s } from '@noble/post-quantum/slh-dsa.js'
import { expect, test } from 'vitest'

import { HQC1 } from '#core/mail/hqc/hqcParams.ts'
import { makeHqcKem } from '#core/mail/hqc/makeHqcKem.ts'
import { flipped, seededBytes } from '#core/mail/testing/testIdentity.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { requireMailSuites } from './generations.ts'
import { KEM_MLKEM1024_HQC1, kemSuiteById } from './kemSuites.ts'
import { SIG_MLDSA87_SLHDSA_ED25519, sigSuiteById } from './signatureSuites.ts'

const random = seededBytes('suites')
const message = utf8ToBytes('message')

// A row lists public key, secret key, ciphertext and seed bytes. Both the declared sizes and the
// real arrays are held against it.
test.each([
  [0, [0, 0, 0, 0]],
  [2, [1568, 3168, 1568, 64]],
  [3, [3809, 3232, 6001, 96]],
  [4, [8805, 3232, 15989, 96]],
])('KEM %i has its sizes, and both sides get one secret', (id, sizes) => {
  const kem = kemSuiteById(id)
  const { publicKey, secretKey } = kem.keygen(random(kem.seedBytes))
  const { cipherText, sharedSecret } = kem.encapsulate(publicKey, random)
  expect([kem.publicKeyBytes, kem.secretKeyBytes, kem.cipherTextBytes, kem.seedBytes]).toEqual(sizes)
  // The seed is an input, so its size is dropped; 32 is the length of the shared secret in each
  // row, KEM 0 included.
  expect([publicKey.length, secretKey.length, cipherText.length, sharedSecret.length]).toEqual([
    ...sizes.slice(0, 3),
    32,
  ])
  expect(kem.decapsulate(cipherText, secretKey)).toEqual(sharedSecret)
})

test('the hybrid secret comes from both halves, the ciphertext and the public key', () => {
  const kem = KEM_MLKEM1024_HQC1
  const seed = random(96)
  const { publicKey, secretKey } = kem.keygen(seed)
  const { cipherText, sharedSecret } = kem.encapsulate(publicKey, random)
  // The first 64 seed bytes make the ML-KEM key and the last 32 go to HQC as its secret key; the
  // ciphertext splits at 1568.
  const halves = concatBytes(
    ml_kem1024.decapsulate(cipherText.slice(0, 1568), ml_kem1024.keygen(seed.slice(0, 64)).secretKey),
    makeHqcKem(HQC1).decapsulate(cipherText.slice(1568), seed.slice(64)),
  )
  const label = utf8ToBytes('zelvar/kem/3/ml-kem-1024+HQC-1/ref-5.1.0')
  // The label enters twice: in the hash that forms the HKDF salt, and as the info.
  expect(sharedSecret).toEqual(
    hkdf(sha256, halves, sha256(concatBytes(label, cipherText, sha256(publicKey))), label, 32),
  )
  expect(() => kem.keygen(seed.slice(1))).toThrow('KEM 3 needs a 96-byte seed')
  expect(() => kem.encapsulate(publicKey.slice(1), random)).toThrow('KEM 3 public key has the wrong size')
  expect(() => kem.decapsulate(cipherText.slice(1), secretKey)).toThrow('KEM 3 ciphertext has the wrong size')
  expect(() => kem.decapsulate(cipherText, secretKey.slice(1))).toThrow('KEM 3 secret key has the wrong size')
})

// Places 9 and -9 fall in the ML-DSA and Ed25519 parts. Suite 2 adds 5000, inside the SLH-DSA
// part, which spans 4627 to 12482.
test.each([
  [1, [2592, 4896, 4691], [9, -9]],
  [2, [2624, 4960, 12547], [9, 5000, -9]],
])('a signature of suite %i holds only while each of its parts does', (id, sizes, placesInParts) => {
  const sig = sigSuiteById(id)
  const { publicKey, secretKey } = sig.keygen(random(sig.pqSeedBytes), random(32))
  const signature = sig.sign(secretKey, message, random)
  expect([sig.pqPublicKeyBytes, sig.pqSecretKeyBytes, sig.signatureBytes]).toEqual(sizes)
  expect([publicKey.pq.length, secretKey.pq.length, signature.length]).toEqual(sizes)
  expect(sig.verify(publicKey, message, signature)).toBe(true)
  const wrong = [
    ...placesInParts.map((at) => flipped(signature, at)),
    signature.slice(0, -1),
    Uint8Array.of(...signature, 0),
  ]
  expect(wrong.filter((one) => sig.verify(publicKey, message, one))).toHaveLength(0)
  // The extra byte makes the last post-quantum key too long, and the answer must be false, not a
  // throw.
  expect(sig.verify({ ...publicKey, pq: Uint8Array.of(...publicKey.pq, 0) }, message, signature)).toBe(false)
})

test("suite 2's proof is SLH-DSA and Ed25519 over the prefixed message", () => {
  const sig = SIG_MLDSA87_SLHDSA_ED25519
  const { publicKey, secretKey } = sig.keygen(random(80), random(32))
  const proof = sig.prove(secretKey, message, random)
  // Written out as one literal, which pins that prefix and message join without a separator.
  const prefixed = utf8ToBytes('zelvar/sig/2/proof:message')
  expect([proof.length, sig.proofBytes]).toEqual([7920, 7920])
  expect(slh_dsa_sha2_128s.verify(proof.slice(0, 7856), prefixed, publicKey.pq.slice(2592))).toBe(true)
  expect(ed25519.verify(proof.slice(7856), prefixed, publicKey.ed)).toBe(true)
  expect(
    [proof, flipped(proof, 9), flipped(proof, -9)].map((one) => sig.verifyProof(publicKey, message, one)),
  ).toEqual([true, false, false])
  expect(() => sig.keygen(random(32), random(32))).toThrow('suite 2 needs an 80-byte post-quantum seed')
  // Cut to 4896 bytes, `pq` has exactly the length of a suite 1 secret key.
  expect(() => sig.sign({ ...secretKey, pq: secretKey.pq.slice(0, 4896) }, message, random)).toThrow(
    'not a suite 2 signing key',
  )
})

// The first two rows expect the KEM to be named and the third the signature, so the error has to
// tell which id was refused.
test.each([
  [0, 1, 'ML-KEM-1024'],
  [4, 1, 'ML-KEM-1024'],
  [2, 0, 'ML-DSA-87 + Ed25519'],
])('the policy refuses KEM %i with signature suite %i', (kemId, sigId, lacking) => {
  expect(() => requireMailSuites(kemId, sigId)).toThrow(
    `refusing a bundle or envelope that is not ${lacking}`,
  )
})
