import { expect, test } from 'vitest'

import { answerWithin } from './answer.ts'

test.each([
  ['yes', Promise.resolve(true)],
  ['no', Promise.resolve(false)],
  ['unknown', new Promise<boolean>(() => {})],
  ['unknown', Promise.reject(new Error('offline'))],
])('%s', async (answer, asked) => {
  expect(await answerWithin(asked, 5)).toBe(answer)
})
