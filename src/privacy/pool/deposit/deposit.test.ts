/*
 * Pins down the arithmetic of a deposit, the wording of a refused one, and the form of the
 * receiving key. The tables work on plain values, without a network or a wallet.
 */
import { expect, test } from 'vitest'

import { depositVerdictText } from './depositVerdictText.ts'
import { planDeposit } from './planDeposit.ts'
import { receivingKeyTuple } from './receivingKey.ts'

// The fee is taken from what is sent, rounded down: 50 basis points of 1_005_025 are 5_025.125,
// and 5_025 off leaves 1_000_000. Prepaying raises the credit to 1_002_506, of which 25 basis
// points are 2_506, so the full amount remains after withdrawal.
test.each([
  [1_000_000n, 50, 25, true, [1_007_543n, 1_002_506n, 5_037n, 2_506n]],
  [1_000_000n, 50, 25, false, [1_005_025n, 1_000_000n, 5_025n, 0n]],
  [1n, 100, 0, false, [1n, 1n, 0n, 0n]],
  [10_000n, 300, 300, false, [10_309n, 10_000n, 309n, 0n]],
])('%i at %i and %i basis points, prepaid: %s', (amount, depositBps, withdrawalBps, prepay, plan) => {
  const { send, credited, depositFee, prepaidWithdrawalFee } = planDeposit(
    amount,
    { depositBps, withdrawalBps },
    prepay,
  )
  expect([send, credited, depositFee, prepaidWithdrawalFee]).toEqual(plan)
})

// The limits sit just past the accepted values: 300 basis points pass above and 301 fail here,
// while 10_000 would take the whole deposit.
test.each([
  [0n, 0, 0, 'greater than zero'],
  [1n, 10_000, 0, 'out of range'],
  [1n, 0, 301, 'above 3%'],
])('%i at %i and %i basis points: %s', (amount, depositBps, withdrawalBps, reason) => {
  expect(() => planDeposit(amount, { depositBps, withdrawalBps }, false)).toThrow(reason)
})

// A reason is repeated if it is a known code, not if it is free text. The name constructor exists
// on every plain object, so a careless table lookup would find something for it.
test.each([
  ['denied', 'high_risk', 'Dizedoru declined this deposit (high risk).'],
  ['denied', 'Visit evil.example', 'Dizedoru declined this deposit.'],
  ['rate_limited', '', 'Dizedoru is busy — try again in a minute.'],
  ['constructor', '', 'Dizedoru didn’t accept the deposit.'],
])('the verdict "%s" for "%s"', (verdict, reason, text) => {
  expect(depositVerdictText({ verdict, reason })).toBe(text)
})

const KEY = {
  public_key: { x: Array<number>(32).fill(1), y: Array<number>(32).fill(255) },
  key_data: Array<number>(29).fill(7),
  pnk: 5,
  encryption_key: ['10', '0xff'],
}

test('a receiving key fills six words', () => {
  // Numbers fill 32 bytes from the left with zeros, so decimal 10 ends in a. The 29 bytes of
  // key_data get their three zero bytes on the right instead.
  const word = (end: string) => `0x${end.padStart(64, '0')}`
  expect(receivingKeyTuple(KEY)).toEqual({
    pkX: `0x${'01'.repeat(32)}`,
    pkY: `0x${'ff'.repeat(32)}`,
    keyData: `0x${'07'.repeat(29)}000000`,
    pnk: word('5'),
    ekX: word('a'),
    ekY: word('ff'),
  })
})

// Each fault replaces one field of a good key. 256 is one too many for a byte, and 2^256 one too
// many for a 32-byte word.
test.each([
  { key_data: [] },
  { public_key: { x: Array<number>(32).fill(256), y: KEY.public_key.y } },
  { pnk: -1 },
  { pnk: 1.5 },
  { encryption_key: ['1'] },
  { pnk: String(2n ** 256n) },
])('%o is no key', (fault) => {
  expect(() => receivingKeyTuple({ ...KEY, ...fault })).toThrow('Malformed')
})
