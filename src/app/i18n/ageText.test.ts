import { expect, test } from 'vitest'

import { aboutTime, ageText } from './ageText.ts'

const MINUTE = 60_000

test.each([
  [0, '1 min'],
  [89.4 * MINUTE, '89 min'],
  [90 * MINUTE, '2 h'],
  [47 * 60 * MINUTE, '47 h'],
  [48 * 60 * MINUTE, '2 days'],
  [60 * 60 * MINUTE, '3 days'],
])('%s ms is %s', (ms, text) => {
  expect(ageText(ms)).toBe(text)
})

test.each([
  [0.4, '≈ 1 s'],
  [89, '≈ 89 s'],
  [150, '≈ 3 min'],
  [undefined, '—'],
])('%s s take %s', (seconds, text) => {
  expect(aboutTime(seconds)).toBe(text)
})
