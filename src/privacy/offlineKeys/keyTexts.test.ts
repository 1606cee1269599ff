/*
 * Checks both kinds of key text from each side: what the encoders write, what the parsers give
 * back, and the message for each kind of refusal. The fixtures are built from a fixed secret, so
 * the texts are the same on every run. Where an encoder would refuse a payload, sealed writes the
 * text by hand.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { expect, test } from 'vitest'

import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

import { encodeOfflineKeyText, newQuillane, parseOfflineKeyText, quillaneFromText } from './quillane.ts'
import { encodeTavriskText, parseTavriskText } from './tavriskText.ts'

/**
 * The bytes 0 to 31, so the hex contains 0102, which the checksum cases below change to 0103.
 */
const secret = Uint8Array.from({ length: 32 }, (_, at) => at)
const token = '0x754704bc059f8c67012fed69bc8a327a5aafb603'
const tavrisk = encodeTavriskText({ secret, token, floor: 250_000n })
const quillane = encodeOfflineKeyText(secret)

/** A text with a right checksum, whatever it says. */
function sealed(prefix: string, payload: string): string {
  // The checksum is the first eight hex digits of SHA-256 over the prefix and the payload bytes,
  // worked out here without the encoder under test.
  const bytes = new Uint8Array([...new TextEncoder().encode(prefix), ...hexToBytes(payload)])
  return prefix + payload + bytesToHex(sha256(bytes)).slice(0, 8)
}

test('the texts that people keep, and keys that come back from them', () => {
  expect(quillane).toBe(
    'quillane1-000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f' + quillane.slice(-8),
  )
  expect(quillane).toBe(sealed('quillane1-', bytesToHex(secret)))
  // 10 of prefix, 64 of secret and 8 of checksum make 82; 9, 136 and 8 make 153.
  expect([quillane.length, tavrisk.length]).toEqual([82, 153])
  const spaced = ` ${(quillane.toUpperCase().match(/.{1,8}/g) ?? []).join(' ')}\n`
  expect(parseOfflineKeyText(spaced)).toEqual(secret)
  expect(parseTavriskText(tavrisk)).toEqual({ secret, token, floor: 250_000n })
  const { text, keys } = newQuillane()
  expect(quillaneFromText(text)).toEqual(keys)
})

/**
 * The floor takes 32 hex digits and the token 40. A 01 followed by thirty zeros is 2^120, which is
 * out of range.
 */
const payload = (floor: string, held = token.slice(2)) => bytesToHex(secret) + held + floor

// The short tavrisk1-00 is refused for its kind and not as incomplete, which holds the parsers to
// looking at the prefix before the length.
test.each([
  [parseOfflineKeyText, 'nothing of the kind', 'That is not a Quillane or a Tavrisk key.'],
  [parseOfflineKeyText, 'tavrisk1-00', 'That is a Tavrisk key, not a Quillane.'],
  [parseOfflineKeyText, tavrisk, 'That is a Tavrisk key, not a Quillane.'],
  [parseOfflineKeyText, quillane.slice(0, -1), 'The key is incomplete'],
  [parseOfflineKeyText, quillane.replace('0102', '0103'), 'The key does not match its checksum'],
  [parseTavriskText, quillane, 'That is a Quillane, not a Tavrisk key.'],
  [parseTavriskText, 'tavrisk1-00', 'That Tavrisk key is for the earlier engine (v2). Open it there.'],
  [parseTavriskText, tavrisk.replace('0102', '0103'), 'The key does not match its checksum'],
  [parseTavriskText, sealed('tavrisk3-', payload(`01${'0'.repeat(30)}`)), 'Deposit floor out of range.'],
  [
    parseTavriskText,
    sealed('tavrisk3-', payload('0'.repeat(32), '0'.repeat(40))),
    'A Tavrisk needs the token it holds.',
  ],
])('%o refuses %s', (parse, text, reason) => {
  expect(() => parse(text)).toThrow(reason)
})
