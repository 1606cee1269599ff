/*
 * Holds relic secrets, move hashes and text codes to exact values and limits. Numbers and texts
 * written out here fix the derivation and the code format, while viem's ABI encoding recomputes
 * the two move hashes independently. Codes are also parsed back, a key is damaged digit by digit,
 * and out-of-range contents must be refused.
 */
import { encodeAbiParameters, keccak256, parseAbiParameters, stringToHex } from 'viem'
import { describe, expect, test } from 'vitest'

import { tagOfSecret } from '#core/privacy/confidential/confidentialHashes.ts'
import { encodeCheckedCode } from '#core/privacy/checkedCode.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

import { relicMoveBinding, relicMoveContext } from './relicMoveBinding.ts'
import { encodeReceiveCode, encodeRelicKey, parseReceiveCode, parseRelicKey } from './relicCodes.ts'
import { type RelicBranch, deriveRelicSecret, randomRelicSecret, relicSlotTag } from './relicSecrets.ts'

test.each([
  [undefined, 0, 0x1c0b68bc8b7253ae6d564f0ed4ad47c9dee84eeb93417cd3b2a1dd2555c8e8a5n],
  ['recv', 0, 0x2e5935c5df6573320eb274930d72cd8b74c18656a933400cbf8fab9dc983742cn],
  ['slot', 19, 0x28f111e82b973dc0125637f6a287198f59881089553274492aed971440554fccn],
] as const)('the frozen secret of branch %s, slot %i', (branch, slot, secret) => {
  expect(deriveRelicSecret(1_234_567n, slot, branch)).toBe(secret)
  expect(relicSlotTag(1_234_567n, slot, branch)).toBe(tagOfSecret(secret))
})

test('a random secret is neither 0 nor p, whatever is drawn', () => {
  const secretOf = (drawn: bigint) => randomRelicSecret((length) => toBigEndian(drawn, length))
  // The results fit a draw reduced modulo p − 1, plus 1: 0 gives 1, p − 2 gives p − 1, and (p −
  // 1)·2¹²⁸, a multiple of p − 1, gives 1 again.
  expect([0n, FIELD_P - 2n, (FIELD_P - 1n) << 128n].map(secretOf)).toEqual([1n, FIELD_P - 1n, 1n])
})

test('context and binding are Solidity’s', () => {
  const address = `0x${'ab'.repeat(20)}`
  const domain = stringToHex('ZELVAR-CINDREVAL-V1', { size: 32 })
  const solidity = (types: string, values: unknown[]) =>
    keccak256(encodeAbiParameters(parseAbiParameters(`bytes32, ${types}` as string), [domain, ...values]))
  // The context is reduced to a field element, while the binding below stays a full 32-byte hash.
  // The address comes without 0x and in capitals here, and must still encode like the usual form.
  expect(relicMoveContext(143, 'AB'.repeat(20), 7n)).toBe(
    BigInt(solidity('uint256, address, uint256', [143n, address, 7n])) % FIELD_P,
  )
  expect(bytesTo0x(relicMoveBinding(7n, 8n, address, 9n))).toBe(
    solidity('uint256, uint256, address, uint256', [7n, 8n, address, 9n]),
  )
})

describe('codes', () => {
  const VALUE = 'abcdef'.padStart(64, '0')
  const KEY = `relic1-${VALUE}00000000000001026366e533`
  const CODE = `relicto1-${VALUE}5115ed9c`

  test('the frozen texts, read back also in capitals and between spaces', () => {
    expect([encodeRelicKey(0xabcdefn, 258n), encodeReceiveCode(0xabcdefn)]).toEqual([KEY, CODE])
    // A prefix of 7, a secret of 64, a relic id of 16 and a checksum of 8 characters make 95; a
    // receive code has 9, 64 and 8, so 81.
    expect([KEY.length, CODE.length]).toEqual([95, 81])
    expect(parseRelicKey(` ${KEY.toUpperCase()}\n`)).toEqual({ secret: 0xabcdefn, relicId: 258n })
    expect(parseReceiveCode(CODE)).toBe(0xabcdefn)
  })

  test('any changed digit fails the checksum', () => {
    // Starts behind the prefix, so digits of the secret, the id and the checksum are all hit, 88
    // in total. A 0 becomes 1 and the rest become 0, so the digit really differs.
    for (let at = 'relic1-'.length; at < KEY.length; at++)
      expect(() =>
        parseRelicKey(KEY.slice(0, at) + (KEY[at] === '0' ? '1' : '0') + KEY.slice(at + 1)),
      ).toThrow('The code does not match its checksum — a character is wrong. Nothing was done.')
  })

  // A foreign character gets this message too: the letter o in place of the first 0 keeps all 95
  // characters. In the 40-byte key below, the first 32 bytes are a secret of 0 and the last 8 an
  // id of 1.
  const WRONG_LENGTH = 'A relic key is the wrong length — part of it is missing.'
  test.each([
    ['That is not a Cindreval receive code.', () => parseReceiveCode(KEY)],
    ['That is not a relic key.', () => parseRelicKey(CODE)],
    [WRONG_LENGTH, () => parseRelicKey(KEY.slice(0, -1))],
    [WRONG_LENGTH, () => parseRelicKey(`${KEY}0`)],
    [WRONG_LENGTH, () => parseRelicKey(KEY.replace('0', 'o'))],
    ['tag out of range', () => parseReceiveCode(encodeCheckedCode('relicto1-', toBigEndian(FIELD_P, 32)))],
    ['secret out of range', () => parseRelicKey(encodeCheckedCode('relic1-', toBigEndian(1n, 40)))],
    ['tag out of range', () => encodeReceiveCode(0n)],
    ['secret out of range', () => encodeRelicKey(FIELD_P, 1n)],
    ['relic id out of range', () => encodeRelicKey(1n, 0n)],
    ['relic id out of range', () => encodeRelicKey(1n, 2n ** 64n)],
  ])('%s (%#)', (refusal, call) => {
    expect(call).toThrow(refusal)
  })
})

// The cast lets an unknown branch past the type checker, so that the check at run time is reached.
test.each([
  ['slot must be a non-negative integer', () => deriveRelicSecret(1n, -1)],
  ['slot must be a non-negative integer', () => deriveRelicSecret(1n, 1.5)],
  ['unknown branch', () => deriveRelicSecret(1n, 0, 'send' as RelicBranch)],
  ['root secret out of range', () => deriveRelicSecret(0n, 0)],
  ['not an address: 0xabcd', () => relicMoveContext(143, '0xabcd', 1n)],
])('%s (%#)', (refusal, call) => {
  expect(call).toThrow(refusal)
})
