/*
 * Sends values through encodeCacheValue and decodeCacheValue and expects them back unchanged, or
 * refused where that can't be done. Hand-written texts test the reader alone.
 */
import { expect, test } from 'vitest'

import { decodeCacheValue, encodeCacheValue } from './cacheValue.ts'

/**
 * The string lies in `levels` arrays. With 64, the innermost array has 63 around it and passes;
 * with 65 it has 64, and the encoder refuses it.
 */
const nested = (levels: number): unknown => (levels === 0 ? 'core' : [nested(levels - 1)])

test.each([
  [
    'holdings',
    {
      raw: 123456789012345678901234567890n,
      gone: undefined,
      none: null,
      rates: [-0, NaN, Infinity, -Infinity, 1.5],
      at: new Date(1_700_000_000_000),
      key: Uint8Array.of(0, 171, 255),
      byChain: new Map<unknown, unknown>([['monad', new Set([1n, undefined])]]),
    },
  ],
  ['a date that is none', new Date(NaN)],
  ['fields named like the marks', { '\0t': 'big', v: '7', deeper: { '\0t': { '\0t': 'x' } } }],
  ['fields named like parts of an object', JSON.parse('{"__proto__":{"a":"1"},"toString":"b"}')],
  ['64 levels', nested(64)],
])('%s come back as they were', (_, value) => {
  // Copied before encoding, so that the last check would notice an encoder that writes into its
  // input.
  const before = structuredClone(value)
  const back = decodeCacheValue(encodeCacheValue(value))
  expect(back).toStrictEqual(before)
  expect(value).toStrictEqual(before)
})

test('a field named "__proto__" stays a field, and changes no object', () => {
  // JSON.parse makes `__proto__` an own field, so writing 7n there changes that field and not the
  // prototype.
  const back = decodeCacheValue('{"__proto__":{"\\u0000t":"big","v":"7"}}') as object
  expect(Object.entries(back)).toEqual([['__proto__', 7n]])
  expect(Object.getPrototypeOf(back)).toBe(Object.prototype)
})

const cycle: Record<string, unknown> = {}
cycle['self'] = [cycle]

test.each([
  ['a function', () => 1],
  ['a symbol', { of: Symbol('x') }],
  ['a class instance', [new Error('x')]],
  ['a class instance', Uint16Array.of(1)],
  ['a cycle', cycle],
  ['data nested this deep', nested(65)],
])('%s is refused', (what, value) => {
  expect(() => encodeCacheValue(value)).toThrow(`cannot keep ${what} in the cache`)
})

test('one object in two places is no cycle', () => {
  // The encoder drops an object from its list of surrounding ones when done with it, so the second
  // `token` meets only the array there.
  const token = { symbol: 'MON' }
  expect(decodeCacheValue(encodeCacheValue([token, token]))).toEqual([token, token])
})

test.each([
  ['unknown cache tag regexp', '{"\\u0000t":"regexp","v":"x"}'],
  ['bad u8 in cache', '{"\\u0000t":"u8","v":"abc"}'],
  ['cache data nested too deep', `${'['.repeat(70)}${']'.repeat(70)}`],
])('reading fails with "%s"', (message, text) => {
  expect(() => decodeCacheValue(text)).toThrow(message)
})
