import { expect, onTestFinished, test, vi } from 'vitest'

import { agreedAnswer } from './agreedAnswer.ts'
import { monad } from './monad.ts'

test('a node that says nothing holds no payment up for long', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const [silent] = monad().rpcs
  const read = ({ rpcs: [url] }: { rpcs: readonly string[] }) =>
    url === silent ? new Promise<never>(() => {}) : Promise.resolve('its key')
  const answer = agreedAnswer(monad(), read, (one, other) => one === other)
  await vi.advanceTimersByTimeAsync(5000)
  expect(await answer).toBe('its key')
})
