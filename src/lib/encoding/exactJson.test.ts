/*
 * Sends JSON through the parser and back: integers beyond 2^53 - 1 must become bigints, while the
 * largest safe integer, a fraction and digits inside strings stay as they are.
 */
import { expect, test } from 'vitest'

import { parseExactJson, stringifyExactJson } from './exactJson.ts'

test.each([
  ['{"a":18446744073709551615,"b":[-9007199254740993]}', { a: 2n ** 64n - 1n, b: [-(2n ** 53n) - 1n] }],
  ['[9007199254740991,0.12345678901234568,null]', [2 ** 53 - 1, 0.12345678901234568, null]],
  [
    '{"\\"9007199254740993":"x\\\\","b":"9007199254740993"}',
    { '"9007199254740993': 'x\\', b: '9007199254740993' },
  ],
])('%s keeps its digits both ways', (text, value) => {
  expect(parseExactJson(text)).toEqual(value)
  expect(stringifyExactJson(value)).toBe(text)
})
