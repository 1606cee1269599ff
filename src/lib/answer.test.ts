/*
 * Checks the three answers of `answerWithin`; a promise that never settles and one that rejects
 * both give 'unknown'.
 */
import { expect, test } from 'vitest'

import { answerWithin } from './answer.ts'

test.each([
  ['yes', () => Promise.resolve(true)],
  ['no', () => Promise.resolve(false)],
  ['unknown', () => new Promise<boolean>(() => {})],
  ['unknown', () => Promise.reject(new Error('offline'))],
] as const)('%s', async (answer, ask) => {
  expect(await answerWithin(ask(), 5)).toBe(answer)
})
