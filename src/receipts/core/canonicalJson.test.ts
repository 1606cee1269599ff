/*
 * Pins the exact text that `canonicalJson` gives for primitives, key order and doubles, and the
 * two points where it goes its own way. Receipt hashes are taken over this text, so one changed
 * character would give the same receipt another hash.
 */
import { expect, test } from 'vitest'

import { hexToBytes } from '#lib/encoding/hex.ts'

import { canonicalJson } from './canonicalJson.ts'

test('RFC 8785, 3.2.2: primitives', () => {
  // `String.raw` leaves the backslashes alone, so that `JSON.parse` resolves the escapes and not
  // the TypeScript literal.
  const input = String.raw`{
    "numbers": [333333333.33333329, 1E30, 4.50, 2e-3, 0.000000000000000000000000001],
    "string": "\u20ac$\u000F\u000aA'\u0042\u0022\u005c\\\"\/",
    "literals": [null, true, false]
  }`
  expect(canonicalJson(JSON.parse(input))).toBe(
    '{"literals":[null,true,false],"numbers":[333333333.3333333,1e+30,4.5,0.002,1e-27],"string":"€$\\u000f\\nA\'B\\"\\\\\\\\\\"/"}',
  )
})

test('RFC 8785, 3.2.3: keys are sorted by UTF-16 code unit', () => {
  const input = { '\u20ac': 5, '\r': 1, '\ufb33': 7, '1': 2, '\ud83d\ude00': 6, '\u0080': 3, '\u00f6': 4 }
  expect(canonicalJson(input).match(/:\d/g)?.join('')).toBe(':1:2:3:4:5:6:7')
})

// Left are the 64 bits of a double, right its shortest text that reads back the same. Negative
// zero loses its sign, and the exponent form starts at 1e+21.
test.each([
  ['0000000000000000', '0'],
  ['8000000000000000', '0'],
  ['0000000000000001', '5e-324'],
  ['8000000000000001', '-5e-324'],
  ['7fefffffffffffff', '1.7976931348623157e+308'],
  ['ffefffffffffffff', '-1.7976931348623157e+308'],
  ['4340000000000000', '9007199254740992'],
  ['c340000000000000', '-9007199254740992'],
  ['4430000000000000', '295147905179352830000'],
  ['44b52d02c7e14af5', '9.999999999999997e+22'],
  ['44b52d02c7e14af6', '1e+23'],
  ['44b52d02c7e14af7', '1.0000000000000001e+23'],
  ['444b1ae4d6e2ef4e', '999999999999999700000'],
  ['444b1ae4d6e2ef4f', '999999999999999900000'],
  ['444b1ae4d6e2ef50', '1e+21'],
  ['3eb0c6f7a0b5ed8c', '9.999999999999997e-7'],
  ['3eb0c6f7a0b5ed8d', '0.000001'],
  ['41b3de4355555553', '333333333.3333332'],
  ['41b3de4355555554', '333333333.33333325'],
  ['41b3de4355555555', '333333333.3333333'],
  ['41b3de4355555556', '333333333.3333334'],
  ['41b3de4355555557', '333333333.33333343'],
  ['becbf647612f3696', '-0.0000033333333333333333'],
  ['43143ff3c1cb0959', '1424953923781206.2'],
])('RFC 8785, appendix B: %s is %s', (bits, text) => {
  // `getFloat64` reads big-endian by default, the order in which the bits are written above.
  expect(canonicalJson(new DataView(hexToBytes(bits).buffer).getFloat64(0))).toBe(text)
})

test('unlike the RFC it escapes a lone surrogate, and it drops absent fields at any depth', () => {
  expect(canonicalJson({ b: [{ z: undefined, y: null }], a: '\ud83d' })).toBe(
    '{"a":"\\ud83d","b":[{"y":null}]}',
  )
})
