/*
 * Checks one-time codes against the published RFC 6238 values, then the reading of bare secrets
 * and otpauth links. Each test goes through parseOtpSetup, so the codes also depend on its
 * parsing.
 */
import { expect, test } from 'vitest'

import { bytesToBase32 } from '#lib/encoding/base32.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { otpCode, parseOtpSetup } from './otp.ts'

/**
 * Repeats the digits and cuts them to the 20, 32 or 64 bytes that each hash's vectors use.
 */
const secretOf = (length: number) => bytesToBase32(utf8ToBytes('1234567890'.repeat(7).slice(0, length)))
/**
 * Valid as it stands, so a refused case built from it fails for its one change.
 */
const LINK = `otpauth://totp/x?secret=${secretOf(20)}`

test.each([
  [59, '94287082', '46119246', '90693936'],
  [1_111_111_109, '07081804', '68084774', '25091201'],
  [1_111_111_111, '14050471', '67062674', '99943326'],
  [1_234_567_890, '89005924', '91819424', '93441116'],
  [2_000_000_000, '69279037', '90698825', '38618901'],
  [20_000_000_000, '65353130', '77737706', '47863826'],
])('RFC 6238, appendix B, at second %i', (seconds, ...codes) => {
  // The order of the keys must match the columns above. The mixed case shows that algorithm names
  // may be written either way.
  const setups = Object.entries({ SHA1: 20, sha256: 32, SHA512: 64 }).map(([algorithm, length]) =>
    parseOtpSetup(`otpauth://totp/x?secret=${secretOf(length)}&algorithm=${algorithm}&digits=8`),
  )
  expect(setups.map((setup) => otpCode(setup, seconds * 1000).code)).toEqual(codes)
})

test('a bare secret may come in groups, and its code lasts to the end of its 30 seconds', () => {
  const setup = parseOtpSetup(` ${secretOf(20).toLowerCase().replace(/..../g, '$& -')}==`)
  // Second 30 begins step 1, the same step as second 59 above, so the code is the last six digits
  // of 94287082. Second 60 begins step 2.
  expect([30_000, 59_999, 60_000].map((ms) => otpCode(setup, ms))).toEqual([
    { code: '287082', remaining: 30 },
    { code: '287082', remaining: 1 },
    { code: '359152', remaining: 30 },
  ])
})

test.each([
  ['Big%20Bank:%20ann@example.com?', { issuer: 'Big Bank', account: 'ann@example.com', period: 30 }],
  ['Old:100%?issuer=New+Bank&period=60&', { issuer: 'New Bank', account: '100%', period: 60 }],
  ['ann?', { issuer: '', account: 'ann' }],
])('the label %s', (label, expected) => {
  // Each label ends in "?" or "&" so that the secret can follow. Ten bytes are exactly the 80-bit
  // minimum.
  expect(parseOtpSetup(`OTPAUTH://TOTP/${label}secret=${secretOf(10)}`)).toMatchObject(expected)
})

// Eight letters hold 40 bits, and 0 and 1 aren't in the base32 alphabet. A link without a secret
// is read as having an empty one.
test.each([
  ['ABCDEFGH', 'secret is shorter than 80 bits'],
  ['ABCDEFGHIJKLMN01', 'not a base32 secret'],
  ['otpauth://totp/x', 'not a base32 secret'],
  ['otpauth://to tp', 'not a valid otpauth link'],
  [LINK.replace('totp', 'hotp'), 'only time-based (totp) codes are supported'],
  [`${LINK}&algorithm=MD5`, 'unsupported algorithm'],
  [`${LINK}&digits=9`, 'digits must be 6, 7 or 8'],
  [`${LINK}&period=5`, 'period must be 10–300 seconds'],
])('%s is refused', (text, message) => {
  expect(() => parseOtpSetup(text)).toThrow(message)
})
