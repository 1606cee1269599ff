/*
 * Pins the mail rules to worked values: payload sizes, padding, daily buckets, gas, part markers,
 * labels and block marks. The tests share no state at module level, so each can be read and
 * changed alone. Sizes are mostly checked on both sides of a boundary, where one byte more moves a
 * payload into the next class or makes the call throw.
 */
import { expect, test } from 'vitest'

import { sealBytes } from '#lib/crypto/sealBytes.ts'

import { type BlockMark, withMark } from './blockMarks.ts'
import { allMailTopics, mailBucketId, mailBucketOf, mailRecentTopics, mailUpgradeTopic } from './buckets.ts'
import { mailChunkBytes, mailEnvelopeBytes, mailPayloadRoom } from './envelopeSizes.ts'
import { MAIL_PART_BYTES, markPart, parsePartMarker } from './partMarkers.ts'
import { mailBudget, mailPostGasEstimate } from './mailGas.ts'
import { compareThreadsNewestFirst, mailContactLabel } from './mailLists.ts'
import { openPadded } from './padding.ts'
import { kemSuiteById } from './suites/kemSuites.ts'
import { sigSuiteById } from './suites/signatureSuites.ts'

// With KEM 2 and suite 1, 3427 bytes of text fill the 8192 class exactly: 4 for the length, 70 of
// fixed fields and 4691 of signature. One byte more needs 16384, and the envelope adds 1646 either
// way. With KEM 3 and suite 2 the signature takes no room in the envelope: 182 + 74 = 256.
test.each([
  [2, 1, 1, 9838],
  [2, 1, 3427, 9838],
  [2, 1, 3428, 18030],
  [2, 2, 1, 16494],
  [3, 2, 182, 6335],
  [3, 2, 183, 7103],
  [3, 2, 8118, 14271],
])('a hello with KEM %i, signature suite %i and %i bytes of text takes %i', (kemId, sigId, body, size) => {
  expect(mailEnvelopeBytes(kemSuiteById(kemId), sigSuiteById(sigId), body)).toBe(size)
})

test('the size classes end where they should', () => {
  expect(mailPayloadRoom(sigSuiteById(1), 8192)).toBe(3427)
  // A chunk adds 16 bytes inside the padding and 44 outside: 240 + 16 = 256 gives 300, while 241
  // needs 1024 and gives 1068.
  expect([MAIL_PART_BYTES, MAIL_PART_BYTES + 1, 16368].map(mailChunkBytes)).toEqual([300, 1068, 16428])
  expect(() => mailChunkBytes(16369)).toThrow('payload of 16385 bytes exceeds the largest bucket (16384)')
  expect(() => mailEnvelopeBytes(kemSuiteById(2), sigSuiteById(2), 2228)).toThrow(
    'a HELLO of 14849 bytes does not fit one envelope (14848)',
  )
})

test('padding is zeros, within its frame', () => {
  const key = new Uint8Array(32)
  // Seals the frame directly, because `sealPadded` would write a correct length and zeros.
  const open = (...padded: number[]) => openPadded(key, sealBytes(key, Uint8Array.from(padded), key), key)
  expect(open(0, 0, 0, 1, 7, 0)).toEqual(Uint8Array.of(7))
  expect(() => open(0, 0, 0, 1, 7, 1)).toThrow('bad padding')
  expect(() => open(0, 0, 0, 3, 7, 0)).toThrow(RangeError)
})

test("after midnight yesterday's bucket is still read, and no upgrade topic is an inbox", () => {
  const key = new Uint8Array(32).fill(9)
  const [first, second] = [0, 1].map((day) => mailBucketId(mailBucketOf(key, day)))
  expect(mailRecentTopics(key, 86_399)[0]).toBe(first)
  expect(mailRecentTopics(key, 86_400)).toEqual([second, first])
  expect(allMailTopics().at(-1)).toBe(`0x${'0'.repeat(62)}ff`)
  for (const bucket of [-1, 1.5, 256]) expect(() => mailBucketId(bucket)).toThrow('bucket out of range')
  // Its hash begins with a clear top bit.
  expect(mailUpgradeTopic(new Uint8Array(20).fill(2))).toBe(
    '0xcf9d46a1569ea976dda3e000495c67ec114cec5fc8fbf79c94357331a074c9a8',
  )
  expect(() => mailUpgradeTopic(key)).toThrow('mail address must be 20 bytes')
})

test('gas is the standard cost for a short post and the calldata floor for a long one', () => {
  expect([256, 26_603].map(mailPostGasEstimate)).toEqual([55_096n, 1_083_480n])
  expect(mailBudget(110_191n, 0n)).toEqual({ messagesLeft: 1, suggestedWei: 5n * 10n ** 16n })
  // 10^18 wei at 10^11 per gas buys 10^7 gas, enough for 181 posts of 55,096. The suggestion
  // equals 200 such posts at that price.
  expect(mailBudget(10n ** 18n, 10n ** 11n)).toEqual({
    messagesLeft: 181,
    suggestedWei: 110_192n * 10n ** 13n,
  })
})

test('only a text in several parts is marked', () => {
  expect(markPart('a\nb', 2, 3)).toBe('\u00012/3\u0002a\nb')
  expect(parsePartMarker('\u00012/3\u0002a\nb')).toEqual({ seq: 2, total: 3, text: 'a\nb' })
  expect(parsePartMarker(markPart('x\u00012/3\u0002', 0, 1))).toEqual({
    seq: 0,
    total: 1,
    text: 'x\u00012/3\u0002',
  })
})

test('threads are listed newest first', () => {
  const threads = [2, 3, 1].map((lastMessageAt) => ({ lastMessageAt }))
  expect(threads.toSorted(compareThreadsNewestFirst).map(({ lastMessageAt }) => lastMessageAt)).toEqual([
    3, 2, 1,
  ])
})

test.each([
  ['mira', 7, '@mira'],
  ['', 7, '#7'],
  [null, 0, '0x1234…cdef'],
])('a peer with the handle %j and the id %i is called %s', (handle, id, label) => {
  expect(mailContactLabel({ handle, id, mailAddress: `0x1234${'0'.repeat(32)}cdef` })).toBe(label)
})

test('a few marks cover a long list, so that a wrong one costs a short way back', () => {
  let marks: readonly BlockMark[] = []
  for (let at = 0; at <= 5000; at++) marks = withMark(marks, { at, block: String(at) })
  const back = marks.map((mark) => 5000 - mark.at)
  expect(back.length).toBeLessThan(20)
  // Whoever must go back 1000 blocks finds a mark 1000 to 4000 behind, so the overshoot stays
  // within a factor of four.
  for (const far of [1, 10, 100, 1000]) expect(back.some((one) => one >= far && one <= 4 * far)).toBe(true)
})
