import { expect, test } from 'vitest'

import { withTimeout } from './withTimeout.ts'

test('the value in time, else the fallback, and a failure does not wait', async () => {
  const never = new Promise<string>(() => {})
  expect(await withTimeout(Promise.resolve('value'), 1000, 'late')).toBe('value')
  expect(await withTimeout(never, 1, 'late')).toBe('late')
  expect(await withTimeout(Promise.reject(new Error('down')), 60_000, 'late')).toBe('late')
})
