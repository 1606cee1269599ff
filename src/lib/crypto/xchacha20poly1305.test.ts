/*
 * Holds `sealBytes` and `openBytes` to a published record, then to the refusals expected of them.
 * The key, nonce, bound data and sealed record at the top are shared by the tests. The nonce is
 * fixed only where the output has to be predictable.
 */
import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { expect, test } from 'vitest'

import { hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { openBytes, sealBytes } from './sealBytes.ts'

// draft-irtf-cfrg-xchacha, appendix A.3.1
const key = hexToBytes('808182838485868788898a8b8c8d8e8f909192939495969798999a9b9c9d9e9f')
const nonce = hexToBytes('404142434445464748494a4b4c4d4e4f5051525354555657')
const bound = hexToBytes('50515253c0c1c2c3c4c5c6c7')
const plaintext = utf8ToBytes(
  "Ladies and Gentlemen of the class of '99: If I could offer you only one tip for the future, sunscreen would be it.",
)
/**
 * Laid out as `sealBytes` returns it: the 24-byte nonce, the ciphertext, and the 16-byte tag on
 * the last line.
 */
const sealed = hexToBytes(
  '404142434445464748494a4b4c4d4e4f5051525354555657' +
    'bd6d179d3e83d43b9576579493c0e939572a1700252bfaccbed2902c21396cbb' +
    '731c7f1b0b4aa6440bf3a82f4eda7e39ae64c6708c54c216cb96b72e1213b452' +
    '2f8c9ba40db5d945b11b69b982c1bb9e3f3fac2bc369488f76b2383565d3fff9' +
    '21f9664c97637da9768812f615c68b13b52e' +
    'c0875924c1c7987947deafd8780acf49',
)

test('the published record is made and opened', () => {
  expect(sealBytes(key, plaintext, bound, () => nonce)).toEqual(sealed)
  expect(openBytes(key, sealed, bound)).toEqual(plaintext)
  // The library called directly returns the same without the nonce, so the 24 bytes in front are
  // what `sealBytes` adds.
  expect(xchacha20poly1305(key, nonce, bound).encrypt(plaintext)).toEqual(sealed.slice(24))
})

test('two seals of one text have nothing in common', () => {
  // Without a fourth argument each call draws its own random nonce, and those first 24 bytes are
  // what is compared.
  expect(sealBytes(key, plaintext, bound).slice(0, 24)).not.toEqual(
    sealBytes(key, plaintext, bound).slice(0, 24),
  )
})

// `with` and `slice` return copies, so `sealed` stays intact for the other rows. Index 0 lies in
// the nonce, 30 in the ciphertext and -1 in the tag. A record cut to 30 bytes has 6 behind the
// nonce, fewer than a tag takes.
test.each([
  ['another key', hexToBytes('00'.repeat(32)), sealed, bound],
  ['other bound data', key, sealed, bound.slice(1)],
  ['a changed nonce', key, sealed.with(0, 1), bound],
  ['a changed text', key, sealed.with(30, 1), bound],
  ['a changed tag', key, sealed.with(-1, 1), bound],
  ['a record cut short', key, sealed.slice(0, 30), bound],
])('%s is refused', (_, withKey, record, withBound) => {
  expect(() => openBytes(withKey, record, withBound)).toThrow(Error)
})
