import { expect, test } from 'vitest'

import { formatUnitsText, parseUnitsText } from './unitsText.ts'

test.each([
  ['1.5', 15n * 10n ** 17n],
  ['0.0000000000000000019', 1n],
  [' 2. ', 2n * 10n ** 18n],
  ['1.2.3', 0n],
  ['abc', 0n],
  ['.', 0n],
])('"%s" is read as %s', (text, raw) => expect(parseUnitsText(text)).toBe(raw))

test.each([
  [12_345_678n, 4, '123.4567'],
  [123_456_789n, 0, '1,234'],
  [100_000n, 4, '1'],
  [-199_999n, 4, '-1.9999'],
])('%s is cut after %s digits', (raw, shown, text) => expect(formatUnitsText(raw, 5, shown)).toBe(text))
