/*
 * Runs tables of input and expected output through the cleaner for whole posts and the one for
 * single-line names.
 */
import { expect, test } from 'vitest'

import { cleanText, sanitizeText } from './cleanText.ts'

test.each([
  ['a \t\r\n\r\n\r\nb', 'a\n\nb'],
  ['a\rb\u2028c\u2029d\u0085e\vf\fg', 'a\nb\nc\nd\ne\nf\ng'],
  ['a\u0301\u0302\u200b\u0303\u0304\u0305', 'a\u0301\u0302\u0303'],
  ['pay\u202e\u0000\u009f\u034f\u{e0041}\u{1d173}\u3164me', 'payme'],
  ['a\n \u200b\n\t\n b', 'a\n\n b'],
  ['\t<b>a  b</b> 🙂 ', '\t<b>a  b</b> 🙂 '],
])('the text %j of a post is shown as %j', (text, shown) => {
  expect(cleanText(text)).toBe(shown)
})

// The limit counts code points, so no emoji is split. 'ab cd' cut at 3 leaves 'ab ', which is
// trimmed again.
test.each([
  ['  a\u200bb  <c>  ', 10, 'a b c'],
  ['a\n\u0085b\u2028c\u202ed\u{e0041}e', 10, 'a b c d e'],
  ['🙂'.repeat(31), 30, '🙂'.repeat(30)],
  ['ab cd', 3, 'ab'],
  [['name'], 10, ''],
])('the name %j, at most %i long, is %j', (value, max, shown) => {
  expect(sanitizeText(value, max)).toBe(shown)
})
