/*
 * Checks the confidential hashes, keys, contract encodings and version 1 notes against values that
 * are worked out here by other means or written down as constants. `hash` rebuilds the
 * domain-separated hashes from the bare Poseidon2 function, Node's HKDF repeats the key
 * derivation, and viem's ABI encoder plays the part of Solidity. For version 1, `send` acts as the
 * sender, and `openNoteV1` has to recover what it hid or answer null.
 */
import { hkdfSync } from 'node:crypto'

import { x25519 } from '@noble/curves/ed25519.js'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'
import { encodeAbiParameters, keccak256, parseAbiParameters, stringToHex } from 'viem'
import { describe, expect, test } from 'vitest'

import { FIELD_P, fieldMod } from '#core/privacy/poseidon2/field.ts'
import { poseidon2Hash4 } from '#core/privacy/poseidon2/poseidon2.ts'

import {
  blindV1,
  blindV2,
  commitV1,
  commitV2,
  openSelfCtV1,
  openSelfCtV2,
  selfPadV2,
  tagOfSecret,
} from './confidentialHashes.ts'
import {
  CONF_KEM_KEY_BYTES,
  CONF_NOTE_BYTES,
  CONFIDENTIAL_LABELS,
  deriveConfidentialKeys,
} from './confidentialKeys.ts'
import { PENDING_KIND, contextV1, contextV2, feeV1, feeV2, splitPendingWord } from './confidentialProtocol.ts'
import { GRUMPKIN_ORDER, grumpkinPublicKey, grumpkinSharedX, isGrumpkinPoint } from './grumpkin.ts'
import { openNoteV1 } from './openNoteV1.ts'

const hash = (domain: string, a: bigint, b: bigint, c: bigint) =>
  poseidon2Hash4(a, b, c, BigInt(stringToHex(domain)))

describe('hashes', () => {
  test.each([
    ['zelvar\u0001', commitV1],
    ['zelvar\u0002', blindV1],
    ['zelvar2\u0001', commitV2],
    ['zelvar2\u0002', blindV2],
    ['zelvar2\u0003', selfPadV2],
  ])('the domain %j', (domain, named) => {
    // Three different inputs, so that a swapped order shows.
    expect(named(5n, 6n, 7n)).toBe(hash(domain, 5n, 6n, 7n))
  })

  test.each([
    ['zelvar\u0003', openSelfCtV1, blindV1],
    ['zelvar2\u0003', openSelfCtV2, blindV2],
  ])('a balance under %j opens, also when it wraps; a fresh account reads as zero', (domain, open, blind) => {
    // With `FIELD_P - 1n`, adding any pad but zero passes the modulus, so opening has to subtract
    // within the field.
    for (const balance of [1000n, FIELD_P - 1n])
      expect(open(5n, 6n, 7n, fieldMod(balance + hash(domain, 5n, 6n, 7n)))).toBe(balance)
    // A zero as second argument gives zero without a hash. Otherwise the empty ciphertext 0 would
    // open to minus its pad, a huge number.
    expect([open(5n, 0n, 7n, 0n), blind(5n, 0n, 7n)]).toEqual([0n, 0n])
  })
})

// `secret` is a constant, so a changed label or derivation fails here instead of quietly giving
// other keys for the same input.
test.each([
  ['quillane', 'KOSTEN-BRAVLIDE-q7', 0x170a164c664b3cfcc4057861f2ebb6350e7a54beb8ca859afc9927f6fd32527en],
  ['tavrisk', 'PELMAR-QUOSTIN-h2', 0x0a3ed329e20aa16cf39629cf05be7ada6cbfcb37e2049e330cf575ac044d609dn],
] as const)('the frozen keys of a %s', (kind, salt, secret) => {
  const ikm = Uint8Array.from({ length: 32 }, (_, at) => at)
  const expand = (info: string, length: number) => new Uint8Array(hkdfSync('sha256', ikm, salt, info, length))
  const curveKey = expand('kem/x25519', 32)
  // ML-KEM key generation is deterministic for a given 64-byte seed, which lets the whole key pair
  // be compared.
  const mlkem = ml_kem1024.keygen(expand('kem/ml-kem-1024', 64))
  const keys = deriveConfidentialKeys(ikm, CONFIDENTIAL_LABELS[kind])
  expect(keys).toEqual({
    secret,
    tag: hash('zelvar2\u0004', secret, 0n, 0n),
    kemPublicKey: Uint8Array.of(1, ...x25519.getPublicKey(curveKey), ...mlkem.publicKey),
    kemSecret: { x25519: curveKey, mlkem: mlkem.secretKey },
  })
  // The public key is a leading byte 1, 32 bytes of X25519 and 1568 of ML-KEM-1024: 1601 together.
  expect([keys.kemPublicKey.length, keys.kemSecret.mlkem.length]).toEqual([1601, 3168])
  expect([CONF_KEM_KEY_BYTES, CONF_NOTE_BYTES]).toEqual([1601, 1681])
})

describe('what the contracts agree on', () => {
  // Below 2^254 the whole word is the note. From there the value is what lies above 2^254, so
  // 2^254 + 1000 reads as 1000 in the clear, and 2^255 marks an empty place.
  test.each([
    [2n ** 254n - 1n, PENDING_KIND.NOTE, 2n ** 254n - 1n],
    [2n ** 254n + 1000n, PENDING_KIND.CLEAR, 1000n],
    [2n ** 255n, PENDING_KIND.EMPTY, 0n],
  ])('a queue word (%#)', (word, kind, value) => {
    expect(splitPendingWord(word)).toEqual({ kind, value })
  })

  test('fees round down', () => {
    expect([999n, 1000n, 10_000n].map(feeV1)).toEqual([0n, 1n, 10n])
    // The rate is 35 in 10,000: 285 gives 0.9975 and so 0, while 286 gives 1.001 and so 1.
    expect([285n, 286n, 10_000n].map(feeV2)).toEqual([0n, 1n, 35n])
  })

  test('a context is Solidity’s, in any case of its addresses', () => {
    const [wrapper, account] = [`0x${'ab'.repeat(20)}`, `0x${'0c'.repeat(20)}`] as const
    // A Keccak hash has 256 bits and can exceed the field, hence the remainder.
    const solidity = (types: string, values: unknown[]) =>
      BigInt(keccak256(encodeAbiParameters(parseAbiParameters(types), values))) % FIELD_P
    expect(contextV1(143, `0x${'aB'.repeat(20)}`)).toBe(solidity('uint256, address', [143n, wrapper]))
    expect(contextV2(143, wrapper, account)).toBe(
      solidity('uint256, address, address', [143n, wrapper, account]),
    )
  })
})

describe('version 1', () => {
  const G = { x: 1n, y: 17631683881184975370165255887551781615748388533673675138860n }
  const viewSecret = 0x1234_5678_9abcn ** 5n
  const owner = grumpkinPublicKey(viewSecret)

  // Makes a note as its sender would. The shared x comes from the product of both secrets, the
  // same point that the owner reaches from the one-time public key. Lane 0 pads the amount and
  // lane 1 the blinding, 77, so the two pads differ.
  function send(amount: bigint, oneTime = 987_654_321n) {
    const sharedX = grumpkinPublicKey((viewSecret * oneTime) % GRUMPKIN_ORDER).x
    const padded = (value: bigint, lane: bigint) => fieldMod(value + hash('zelvar\u0004', sharedX, lane, 0n))
    const note = { ephX: grumpkinPublicKey(oneTime).x, ct0: padded(amount, 0n), ct1: padded(77n, 1n) }
    return [note, commitV1(amount, 77n, owner.x)] as const
  }

  test('the generator has the group’s order', () => {
    expect(grumpkinPublicKey(1n)).toEqual(G)
    // One less than the order gives the generator's negative: the same x and the opposite y.
    expect(grumpkinPublicKey(GRUMPKIN_ORDER - 1n)).toEqual({ x: 1n, y: FIELD_P - G.y })
  })

  // The last two rows equal valid points modulo `FIELD_P`, but coordinates outside the field's
  // range are refused, so that a point has one representation.
  test.each([
    [true, G],
    [true, owner],
    [false, { x: 0n, y: 0n }],
    [false, { x: 1n, y: G.y + 1n }],
    [false, { x: 1n, y: -G.y }],
    [false, { x: 1n + FIELD_P, y: G.y }],
  ])('a point is on the curve: %s (%#)', (expected, point) => {
    expect(isGrumpkinPoint(point)).toBe(expected)
  })

  // A note carries just the x of its one-time key. 2 and `GRUMPKIN_ORDER - 2n` give the same x
  // with opposite y, and the shared x is the same for both signs.
  test.each([2n, 3n, GRUMPKIN_ORDER - 2n])(
    'a note opens whichever y its one-time key had (%#)',
    (oneTime) => {
      // The largest amount that opens; the next test has 2^120 refused.
      const amount = 2n ** 120n - 1n
      expect(openNoteV1(viewSecret, owner.x, ...send(amount, oneTime))).toEqual({ amount, blinding: 77n })
    },
  )

  test('a note that is too large, for another key, off the curve or not as committed opens to null', () => {
    const [note, commitment] = send(5n)
    // Looks for a small x that no point of the curve has.
    const ephX = [3n, 4n, 5n, 6n, 7n].find((x) => grumpkinSharedX(1n, x) === undefined) as bigint
    expect(ephX).toBeDefined()
    expect(openNoteV1(viewSecret, owner.x, ...send(2n ** 120n))).toBeNull()
    expect(openNoteV1(viewSecret + 1n, owner.x, note, commitment)).toBeNull()
    expect(openNoteV1(viewSecret, owner.x, { ...note, ephX }, commitment)).toBeNull()
    // Adding 1 to `ct0` makes the amount decrypt to 6 instead of 5, which no longer fits the
    // commitment.
    expect(openNoteV1(viewSecret, owner.x, { ...note, ct0: note.ct0 + 1n }, commitment)).toBeNull()
  })
})

test('the frozen tag', () => {
  // Written out rather than computed with `hash`, so the expected value can't move along with the
  // hash function. Vitest rewrites inline snapshots when run with `-u`; a new value here would
  // mean that tags have changed.
  expect(tagOfSecret(1n).toString(16)).toMatchInlineSnapshot(
    `"2fe2416fa313c58bacf85c9d92c87b221a9ff2daf01efeef3b449cfc5bada927"`,
  )
})
