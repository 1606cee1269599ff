/*
 * Checks the first message between two identities at three levels: its bytes, its opening by the
 * recipient, and the session that grows from it. One hello from Alice to Bob is sealed when the
 * module loads, and most tests read, cut or alter copies of it. Opening shows only that a hello
 * was meant for Bob; that Alice wrote it is settled later by `verifySession`, so a forged hello
 * may open and must fail there.
 */
import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { x25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'
import { expect, test } from 'vitest'

import { encodeMailBundle, mailBundleHash } from '#core/mail/mailBundle.ts'
import type { MailIdentity } from '#core/mail/mailIdentity.ts'
import { flipped, seededBytes, testIdentity } from '#core/mail/testing/testIdentity.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { helloTagMatches, openHello, sealHello } from './hello.ts'
import { sealSessionMessage } from './sealSessionMessage.ts'
import { acceptHello, beginSession, verifySession } from './startSession.ts'

const random = seededBytes('hello')
const alice = testIdentity('alice')
const bob = testIdentity('bob')
const mallory = testIdentity('mallory')
const content = { senderBundleBlock: 2n ** 60n, timestamp: 1_800_000_000, body: utf8ToBytes('Hi Bob') }
const { envelope } = sealHello(alice, bob, content, random)

function pendingSession(hello: Uint8Array) {
  const accepted = acceptHello(bob, hello, [])
  if (!accepted) throw new Error('The hello did not open.')
  return accepted.session
}

test('the libraries alone open a hello and find every field in its place', () => {
  const [oneTimePub, cipherText] = [envelope.slice(4, 36), envelope.slice(36, 1604)]
  // Rebuilds the key schedule by hand, so that a change of label, order or length fails here even
  // if sealing and opening still agree. The 98 bytes are the AEAD key (0 to 32), the view tag (to
  // 34), the root secret (to 66) and the session id.
  const keys = hkdf(
    sha256,
    concatBytes(
      x25519.getSharedSecret(bob.x25519Priv, oneTimePub),
      ml_kem1024.decapsulate(cipherText, bob.kemSecret),
    ),
    sha256(
      concatBytes(utf8ToBytes('zelvar-mail/v1/hello/2'), oneTimePub, cipherText, bob.x25519Pub, bob.kemPub),
    ),
    utf8ToBytes('zelvar-mail/v1/hello-keys'),
    98,
  )
  expect([...envelope.slice(0, 4), ...envelope.slice(1604, 1606)]).toEqual([
    1,
    1,
    2,
    1,
    ...keys.slice(32, 34),
  ])
  const padded = xchacha20poly1305(
    keys.slice(0, 32),
    envelope.slice(1606, 1630),
    envelope.slice(0, 1606),
  ).decrypt(envelope.slice(1630))
  // The length counts 70 bytes of fixed fields, 4691 of signature and 6 of text, 4767 in all. With
  // its own 4 bytes that leaves 8192 - 4771 = 3421 zeros.
  expect(padded.slice(0, 74)).toEqual(
    concatBytes(
      toBigEndian(70 + 4691 + 6, 4),
      alice.mailAddress,
      mailBundleHash(encodeMailBundle(alice)),
      toBigEndian(2n ** 60n, 8),
      toBigEndian(1_800_000_000, 8),
      toBigEndian(4691, 2),
    ),
  )
  expect(padded.slice(74 + 4691)).toEqual(concatBytes(content.body, new Uint8Array(3421)))
  expect(openHello(envelope, bob, [])).toMatchObject({ ...content, keys: { sessionId: keys.slice(66) } })
})

test('a hello is for its recipient only, whole and unchanged', () => {
  expect([helloTagMatches(envelope, bob), helloTagMatches(envelope, mallory)]).toEqual([true, false])
  expect(openHello(envelope, mallory, [])).toBeNull()
  // Both ends of every field, and places all through the long ones.
  const places = [1, 2, 3, 4, 35, 36, 1603, 1604, 1605, 1606, 1629, 1630, -17, -16, -1]
  for (let at = 0; at < envelope.length; at += 211) places.push(at)
  // Collects the places where a flipped byte still opens, so a failure lists them.
  expect(places.filter((at) => openHello(flipped(envelope, at), bob, []))).toEqual([])
  // A low-order point gives a shared secret that does not depend on Bob's key. The cuts after it
  // end before the suite byte, inside the view tag, inside the sealed part and one byte short.
  const lowOrderKey = envelope.slice().fill(0, 4, 36)
  for (const wrong of [lowOrderKey, ...[0, 3, 1605, 1640, -1].map((end) => envelope.slice(0, end))])
    expect(openHello(wrong, bob, [])).toBeNull()
})

test('a time that no number holds makes a hello unreadable, and nothing throw', () => {
  // 2^63 fits the eight-byte field, so sealing succeeds and the failure comes from reading the
  // time back.
  expect(
    openHello(sealHello(alice, bob, { ...content, timestamp: 2 ** 63 }, random).envelope, bob, []),
  ).toBeNull()
})

test("the recipient answers only after the sender's own bundle has verified the hello", () => {
  const session = pendingSession(envelope)
  expect(() => sealSessionMessage(session, 0, content.body, { random })).toThrow(
    'session is not verified yet',
  )
  // The second has Alice's signing keys, and would have the answers encrypted to Mallory.
  const wrong = [mallory, { ...alice, x25519Pub: mallory.x25519Pub, kemPub: mallory.kemPub }].map(
    encodeMailBundle,
  )
  // Alice's signing key in the second bundle would verify the signature, so it has to fail on the
  // bundle hash that the hello carries. Three bytes are no bundle at all.
  for (const bundle of [...wrong, new Uint8Array(3)]) expect(verifySession(session, bundle)).toBeNull()
  expect(verifySession(session, encodeMailBundle(alice))).toMatchObject({
    pending: null,
    turn: 'me',
    epoch: 0,
  })
})

// Both hellos open for Bob, as neither the signing key nor the address enters the key schedule.
// The first fails because Alice's public key does not match the signature, the second because Bob
// puts his own address into the signed text.
test.each<[string, MailIdentity, MailIdentity]>([
  ['names her bundle and signs with other keys', { ...alice, sigSecret: mallory.sigSecret }, bob],
  ['was signed for another address', alice, { ...bob, mailAddress: mallory.mailAddress }],
])("a hello is not Alice's when it %s", (_, sender, recipient) => {
  const session = pendingSession(sealHello(sender, recipient, content, random).envelope)
  expect(verifySession(session, encodeMailBundle(alice))).toBeNull()
})

test('no hello is sealed that could not be posted, or to keys outside the policy', () => {
  const seal = (recipient: MailIdentity, bytes: number) => () =>
    beginSession(alice, encodeMailBundle(recipient), { ...content, body: new Uint8Array(bytes) }, random)
  expect(seal(bob, 3427)().envelope).toHaveLength(9838)
  expect(seal(bob, 3428)).toThrow('this first message is too long for one mail payload (18030 bytes)')
  expect(seal({ ...bob, kemId: 4, kemPub: new Uint8Array(8805) }, 1)).toThrow(
    'refusing a bundle or envelope that is not ML-KEM-1024',
  )
  // KEM 3 passes the policy and is stopped later, in `sealHello`, because both sides must use the
  // same KEM.
  expect(seal({ ...bob, kemId: 3, kemPub: new Uint8Array(3809) }, 1)).toThrow(
    'recipient bundle is kem 3, sender is kem 2',
  )
})
