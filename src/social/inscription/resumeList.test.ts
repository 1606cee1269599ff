/*
 * Exercises the resume list against a Map that stands in for localStorage and a clock held still,
 * so each age and order is exact. Times are unix seconds, and only the fake clock takes
 * milliseconds. The list module also keeps refused writes in its own memory, which outlives a
 * test, so the cleanup has to empty both places.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { socialKeys } from '#config/storageKeys/social.ts'

import { forgetResume, resumeCreatedAt, resumeKey } from './resumeList.ts'

const DAY = 86_400
const START = 1_800_000_000

const stored = new Map<string, string>()
let full = false
beforeEach(() => {
  stored.clear()
  full = false
  vi.useFakeTimers({ now: START * 1000 })
  // Only writes and removals fail; reading still returns the old list, as in a full store.
  const refuse = () => {
    if (full) throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => (refuse(), stored.set(key, value)),
    removeItem: (key: string) => (refuse(), stored.delete(key)),
  })
})
afterEach(() => {
  full = false
  // Needs the stub still in place and accepting, since only a write that succeeds clears the
  // module's memory.
  forgetResume()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const keyOf = (text: string) => resumeKey({ text, author: '0xAb' })

test('a key names the text, the parent, the files and the author', () => {
  const bytes = Uint8Array.of(1)
  const keys = [
    {},
    { ref: '0x01' as const },
    { media: [{ mime: 'image/png', bytes }] },
    { media: [{ mime: 'image/gif', bytes }] },
    { author: '0x01' as const },
  ].map((more) => resumeKey({ text: 'a', ...more }))
  expect(new Set(keys).size).toBe(5)
  expect(resumeKey({ text: 'a', author: '0xAB' })).toBe(resumeKey({ text: 'a', author: '0xab' }))
})

test('a post keeps its time for two weeks, and then gets a new one', () => {
  const key = keyOf('a')
  expect(resumeCreatedAt(key)).toBe(START)
  expect(resumeCreatedAt(key, START + 13 * DAY)).toBe(START)
  // The age limit is exclusive: at exactly 14 days the entry has lapsed.
  expect(resumeCreatedAt(key, START + 14 * DAY)).toBe(START + 14 * DAY)
  vi.setSystemTime((START + 14 * DAY) * 1000)
  forgetResume(key)
  expect(stored.size).toBe(0)
})

test('sixteen are kept, and damaged ones are left out', () => {
  for (let at = 0; at < 17; at++) resumeCreatedAt(keyOf(`${at}`), START + at)
  // The seventeenth entry pushed out '0'. Adding '0' again pushes out '1', so '2' is the oldest
  // left.
  expect(resumeCreatedAt(keyOf('0'), START + 20)).toBe(START + 20)
  expect(resumeCreatedAt(keyOf('2'), START + 20)).toBe(START + 2)
  // Only 'c' is valid at START: 'b' lies in the future and 'd' isn't a whole number.
  const entries = [null, ['zz', START], [keyOf('b'), START + DAY], [keyOf('c'), START - 1], [keyOf('d'), 1.5]]
  stored.set(socialKeys.resume, JSON.stringify({ entries }))
  expect(['b', 'c', 'd'].map((text) => resumeCreatedAt(keyOf(text), START))).toEqual([
    START,
    START - 1,
    START,
  ])
  stored.set(socialKeys.resume, '{')
  expect(resumeCreatedAt(keyOf('c'), START)).toBe(START)
})

test('a store that refuses is replaced by memory while the page is open', () => {
  // forgetResume reads the clock, and at START it would drop 'late' as a future entry.
  vi.setSystemTime((START + 20) * 1000)
  const [early, late] = [keyOf('early'), keyOf('late')]
  resumeCreatedAt(early, START)
  full = true
  resumeCreatedAt(late, START + 1)
  forgetResume(early)
  expect(resumeCreatedAt(late, START + 9)).toBe(START + 1)
  // The store still holds 'early' with START, but the remembered removal hides it.
  expect(resumeCreatedAt(early, START + 9)).toBe(START + 9)
  full = false
  // The first write that succeeds saves what was held in memory too.
  expect(resumeCreatedAt(keyOf('third'), START + 10)).toBe(START + 10)
  expect(JSON.parse(stored.get(socialKeys.resume) ?? '')).toEqual({
    entries: [
      [keyOf('third'), START + 10],
      [early, START + 9],
      [late, START + 1],
    ],
  })
})
