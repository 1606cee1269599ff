/*
 * Tries three user agents: Safari on an iPad counts, Chrome on an iPhone doesn't although it names
 * Safari too, and neither does Safari on a Mac.
 */
import { expect, test } from 'vitest'

import { isIosSafari } from './isIosSafari.ts'

test.each([
  ['Mozilla/5.0 (iPad; CPU OS 17_5 like Mac OS X) AppleWebKit/605.1 Version/17.5 Safari/604.1', true],
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1 CriOS/126.0 Safari/604.1',
    false,
  ],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 14_5) AppleWebKit/605.1 Version/17.5 Safari/605.1', false],
])('%s', (userAgent, expected) => {
  expect(isIosSafari(userAgent)).toBe(expected)
})
