/*
 * Compares the fast search with plain double hashing. Messages of chosen lengths first test the
 * midstate and the placing of the locktime, then the filter runs over 600 locktimes whose
 * differences were computed the plain way. Random bytes come from one shared generator, so the
 * order in which messages are drawn affects their content.
 */
import { describe, expect, test } from 'vitest'

import { toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { doubleSha256 } from '#lib/encoding/doubleSha256.ts'
import { randomOf } from '#lib/randomOf.ts'

import { midstateTail } from './buildGrindJob.ts'
import { grindFilterCpu, Sha256dTop } from './grindFilterCpu.ts'
import type { GrindJob } from './GrindJob.ts'

const random = randomOf(35)
const messageOf = (length: number) => Uint8Array.from({ length }, () => Math.floor(random() * 256))

/** The plain way: the whole message with its locktime, hashed twice. */
function plainTop(message: Uint8Array, locktime: number): number {
  const whole = message.slice()
  whole.set(toLittleEndian(locktime, 4), message.length - 8)
  return new DataView(doubleSha256(whole).buffer).getUint32(0)
}

// The locktime within one block, up to its end, across two, and with padding that needs a second block.
test.each([2845, 200, 56, 67, 68, 69, 70, 72, 128 + 63])('a message of %i bytes', (length) => {
  // With 70 bytes, for instance, the locktime begins at byte 62 and its last two bytes fall into
  // the second block.
  const message = messageOf(length)
  const tail = midstateTail(message)
  expect(tail.locktimeOffset).toBe((length - 8) % 64)
  // One instance serves all four locktimes, which also shows that the bytes of the previous one
  // are cleared.
  const top = new Sha256dTop(tail)
  for (const locktime of [500_000_000, 0xffffffff, 0, 0x01020304])
    expect(top.top(locktime)).toBe(plainTop(message, locktime))
})

describe('the filter', () => {
  const [one, other] = [messageOf(200), messageOf(131)]
  // The range passes 2^32 halfway, so the filter has to go on from 0.
  const from = 2 ** 32 - 300
  const differences = Array.from({ length: 600 }, (_, at) => {
    const locktime = (from + at) % 2 ** 32
    return { locktime, difference: (plainTop(one, locktime) - plainTop(other, locktime)) >>> 0 }
  })
  const jobOf = (prefixBits: number, prefixes: number[]): GrindJob => ({
    v: 1,
    sequence: 0,
    z1: midstateTail(one),
    z0: midstateTail(other),
    prefixBits,
    prefixes,
  })

  test.each([1, 3, 8, 20, 21, 32])('keeps what begins with one of the prefixes of %i bits', (bits) => {
    // A division, because the differences are unsigned and `>>` would make the large ones
    // negative.
    const prefixOf = (difference: number) => Math.floor(difference / 2 ** (32 - bits))
    // Every seventh difference makes a prefix, and each prefix has a neighbour that only the exact search tells apart.
    const wanted = differences.filter((_, at) => at % 7 === 0).map(({ difference }) => prefixOf(difference))
    // Short prefixes match many differences, so a single one is enough there. The others are made
    // unique and ascending, as the filter's binary search requires.
    const prefixes = [...new Set(bits < 20 ? wanted.slice(0, 1) : wanted)].toSorted((a, b) => a - b)
    const expected = differences.filter(({ difference }) => prefixes.includes(prefixOf(difference)))
    expect(expected.length).toBeGreaterThan(0)
    expect(grindFilterCpu(jobOf(bits, prefixes), from, differences.length)).toEqual(
      expected.map(({ locktime }) => locktime),
    )
  })

  test('finds nothing without prefixes', () => {
    expect(grindFilterCpu(jobOf(8, []), 0, 100)).toEqual([])
  })

  test.each([
    [{ prefixBits: 33 }, 'bad prefix width'],
    [{ z1: { mid: [1], words: [], locktimeOffset: 0 } }, 'bad job tail'],
    [{ z0: { ...midstateTail(one), locktimeOffset: 64 } }, 'bad locktime offset'],
  ])('refuses %o', (change, refusal) => {
    // The bad field replaces a good one in a job that is otherwise valid, so the error can only
    // come from that field.
    expect(() => grindFilterCpu({ ...jobOf(8, []), ...change }, 0, 1)).toThrow(refusal)
  })
})
