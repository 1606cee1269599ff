/*
 * Pins down the vault's key derivation and binary layouts, and how published cards are judged when
 * strangers post into the same bucket. The first tests work on keys, cards and envelopes directly.
 * The card bucket group shares one genuine card, one impostor and a set of forgeries, and feeds
 * them first to the list check and then to lookups over in-memory chains.
 */
import { describe, expect, test } from 'vitest'

import { SIG_MLDSA87_ED25519 } from '#core/mail/suites/signatureSuites.ts'
import { fingerprint, flipped, seededBytes } from '#core/mail/testing/testIdentity.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isZero } from '#passwords/core/formats.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { keysOf, testVault } from '#passwords/core/testing/testVault.ts'
import { resolvePublishedCard } from '#passwords/core/vault/cardDirectory.ts'

import {
  cardBucket,
  entrySealKey,
  folderBucket,
  inboxBucket,
  monthsUntil,
  ownBucket,
  ownSealKey,
} from './buckets.ts'
import { cardFingerprint, cardOf, decodeCard, encodeCard, safetyNumber } from './card.ts'
import { openEnvelope, sealEnvelope } from './envelope.ts'
import { publishedCard, publishedExtension, verifyCardList, verifyExtension } from './publishedCard.ts'
import { deriveVaultKeys, wipeVaultKeys } from './vaultKeys.ts'

/**
 * Tests draw from this one source in turn, so adding or moving a draw can change the bytes that
 * later ones receive.
 */
const rng = seededBytes('keys')
const [alice, mallory] = [keysOf('alice'), keysOf('mallory')]
const aliceId = bytesToHex(alice.vaultId)

test('what a root derives is frozen: a change would cut people off from their vaults', () => {
  const keys = deriveVaultKeys(new Uint8Array(32).fill(1))
  const [folder, epoch] = ['ab'.repeat(16), { epoch: 2, key: new Uint8Array(32).fill(3) }]
  // The nonce has a source of its own, so draws made elsewhere can't alter the snapshot.
  const sealed = sealEnvelope(ownSealKey(keys), ownBucket(keys, 681), utf8ToBytes('x'), seededBytes('nonce'))
  // Long values are condensed to a fingerprint, and bucket ids are cut to "0x" and 16 digits, to
  // keep the snapshot readable. A mismatch means that existing vaults would derive other keys or
  // look in other buckets.
  expect({
    card: cardFingerprint(keys),
    safety: safetyNumber(keys),
    others: fingerprint(keys.hqcPub, keys.slhSeed, entrySealKey(folder, epoch), sealed),
    buckets: [inboxBucket(keys, 682), folderBucket(folder, epoch, 683), cardBucket(folder)].map((id) =>
      id.slice(0, 18),
    ),
  }).toMatchInlineSnapshot(`
    {
      "buckets": [
        "0xb7bf2f8644eac02e",
        "0x88db08ba5ae084a4",
        "0xb1ddb1981b573421",
      ],
      "card": "ee5aa2d86bc196a38024f609b68e16795032009856129b09820d46bcd58a0e76",
      "others": "f5ed6b627d736c6e04b1ef33460563b9",
      "safety": "17749 37412 68755 01664 91370 59144 19098 77064 13936 95294 74059 84902",
    }
  `)
})

test('wiping leaves only the public half of a key set', () => {
  const keys = deriveVaultKeys(rng(32))
  wipeVaultKeys(keys)
  // The signing secrets sit one level down and are spread in so that they are examined too. Only
  // byte arrays count, which leaves out the address string and the nested public signature key.
  const left = Object.entries({ ...keys, ...keys.sigSecret }).filter(
    ([, one]) => one instanceof Uint8Array && !isZero(one),
  )
  expect(left.map(([name]) => name)).toEqual(['vaultId', 'x25519Pub', 'kemPub', 'hqcPub'])
})

// The largest index is 2^31 - 1, so 2 ** 31 is the first one too high.
test.each([
  [32, 2 ** 31, 'vault index must be'],
  [32, -1, 'vault index must be'],
  [32, 1.5, 'vault index must be'],
  [31, 0, 'kovraRoot must be 32 bytes'],
])('a root of %i bytes with index %d is refused', (length, index, message) => {
  expect(() => deriveVaultKeys(rng(length), index)).toThrow(message)
})

test('months are counted in UTC from October 2026, also by a clock that is behind', () => {
  // December 2026 is 56 * 12 + 11 = 683. The time is one minute before the year ends in UTC, so
  // counting in local time could give 684.
  expect(monthsUntil(Date.UTC(2026, 11, 31, 23, 59))).toEqual([681, 682, 683])
  // Time zero would be month 0, but is raised to the first month, so the list still has one entry.
  expect(monthsUntil(0)).toEqual([681])
})

test('a card decodes to what was encoded, and nothing else decodes', () => {
  const bytes = encodeCard(alice)
  // The card stores the address as 20 bytes, which loses any mixed case, so it comes back in lower
  // case.
  expect(decodeCard(bytes)).toEqual({ ...cardOf(alice), storageAddress: alice.storageAddress.toLowerCase() })
  expect(() => decodeCard(bytes.subarray(1))).toThrow('card has the wrong length')
  // Byte 0 belongs to the magic and byte 4 is the version, hence the two different errors.
  expect(() => decodeCard(flipped(bytes, 0))).toThrow('not a Kovra card')
  expect(() => decodeCard(flipped(bytes, 4))).toThrow('unknown card version')
  expect(() => encodeCard({ ...alice, kemPub: rng(5) })).toThrow('card fields have the wrong sizes')
})

test('an envelope shows only its size class, and opens only unchanged, with its key, in its bucket', () => {
  const [key, bucket] = [rng(32), ownBucket(alice, 681)]
  const sizes = [0, 1024, 1025, 16_384].map((length) => sealEnvelope(key, bucket, rng(length), rng).length)
  // Each envelope adds 45 bytes to the padded length: 5 of head, 24 of nonce and 16 of tag. So 0
  // and 1024 both give 1069, while 1025 moves up to 2048 and gives 2093.
  expect(sizes).toEqual([1069, 1069, 2093, 16_429])
  expect(() => sealEnvelope(key, bucket, rng(16_385), rng)).toThrow('envelope too large')

  const sealed = sealEnvelope(key, bucket, Uint8Array.of(9), rng)
  // Opening doesn't strip the padding: one byte comes back followed by 1023 zeros, and the reader
  // has to find the end of the content.
  expect(openEnvelope(key, bucket, sealed)).toEqual(concatBytes(Uint8Array.of(9), new Uint8Array(1023)))
  // These spoil the version byte, the sealed part and the last byte; the 20-byte cut is too short
  // even to hold a nonce.
  for (const bad of [flipped(sealed, 4), flipped(sealed, 10), flipped(sealed, -1), sealed.subarray(0, 20)])
    expect(openEnvelope(key, bucket, bad)).toBeUndefined()
  // The key is right here, but the bucket id is authenticated along with the content, so next
  // month's bucket can't open it.
  expect(openEnvelope(key, ownBucket(alice, 682), sealed)).toBeUndefined()
})

describe('a card bucket', () => {
  const own = publishedCard(alice, rng)
  // Mallory's keys sign a card that claims Alice's id. The signature is valid, so only the
  // conflict between two cards gives it away.
  const impostor = publishedCard({ ...mallory, vaultId: alice.vaultId }, rng)
  // Counting back from the end changes a different signature byte in each copy, so the card inside
  // stays intact while the copies all differ.
  const forge = (count: number) => Array.from({ length: count }, (_, at) => flipped(own, -1 - at))
  const forgeries = forge(5)

  test('holds the card under its own signature, and an extension for that card alone', () => {
    // A published card is 5 bytes of head, 4265 of card and 4691 of signature, 8961 in all. The
    // card therefore ends at 4270, and the signature covers it behind a label, without the head.
    const message = concatBytes(utf8ToBytes('kovra/v1/card-self'), own.subarray(5, 4270))
    expect(SIG_MLDSA87_ED25519.verify(alice.sigPublic, message, own.subarray(4270))).toBe(true)
    const extension = publishedExtension(alice, rng)
    expect([own.length, extension.length]).toEqual([8961, 7001])
    expect(verifyExtension(extension, alice)?.hqcPub).toEqual(alice.hqcPub)
    expect(verifyExtension(flipped(extension, 100), alice)).toBeUndefined()
    expect(verifyExtension(extension, mallory)).toBeUndefined()
  })

  // Columns are the posts, the number of cards accepted and whether there is a conflict. Reposting
  // a card doesn't count twice, and a valid card for another id is ignored. With five forgeries
  // beside the genuine card, the list gives up: no card, but a conflict.
  test.each([
    ['the same card twice', [own, publishedCard(alice, rng)], 1, false],
    ["junk and another vault's card", [own, rng(8961), publishedCard(mallory, rng)], 1, false],
    ['only a broken signature', forgeries.slice(0, 1), 0, false],
    ['an impostor', [own, impostor], 2, true],
    ['more forgeries than are checked', [own, ...forgeries], 0, true],
  ])('with %s', (_, posts, cards, conflict) => {
    const list = verifyCardList(posts, aliceId)
    expect([list.cards.length, list.conflict]).toEqual([cards, conflict])
  })

  // The first list is what the reader's own node shows and the second what the others show. A
  // rival card seen on either side must surface as a conflict.
  test.each([
    ['one node hides', [impostor], [own, impostor], 2],
    ['other nodes hide', [own, impostor], [], 2],
    ['nobody else claims', [own], [own], 1],
  ])('with a card that %s', async (_, posts, otherPosts, cards) => {
    const [chain, others] = [memoryChain(), memoryChain()]
    for (const payload of posts) await chain.post([{ bucket: cardBucket(aliceId), payload }])
    for (const payload of otherPosts) await others.post([{ bucket: cardBucket(aliceId), payload }])
    const found = await testVault('bob', { ...chain, others }).fetchCards(aliceId)
    expect([found.cards.length, found.conflict]).toEqual([cards, cards > 1])
  })

  const junk = (count: number) => Array.from({ length: count }, () => rng(9))

  // Alice's card is placed both ahead of the flood and in the middle of it, so finding it can't
  // depend on its position.
  test.each([
    ['forgeries', [own, ...forge(100), impostor, ...junk(300)]],
    ['junk', [...junk(40), own, ...junk(40), impostor]],
  ])('that is flooded with %s refuses a lookup by id, but not one by fingerprint', async (_, posts) => {
    const chain = memoryChain()
    for (const payload of posts) await chain.post([{ bucket: cardBucket(aliceId), payload }])
    await expect(testVault('bob', chain).fetchCard(aliceId)).rejects.toMatchObject({
      name: 'CardConflictError',
    })
    // An id alone can't tell Alice from the impostor, so nothing is returned. The fingerprint
    // covers the whole card and singles hers out, as the shared KEM key confirms.
    expect(await resolvePublishedCard(chain, aliceId)).toBeUndefined()
    expect((await resolvePublishedCard(chain, aliceId, cardFingerprint(alice)))?.kemPub).toEqual(alice.kemPub)
  })
})
