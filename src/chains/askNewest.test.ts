import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { askHedged } from '#lib/endpoints.ts'
import { pause } from '#lib/pause.ts'

import { askNewest } from './askNewest.ts'

beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
})

const HOUR = 3_600_000
const NEVER = 1e9

test.each([
  ['all is well', [100, 0], [100, 0], 'a', 100],
  ['the first is silent', [NEVER, 0], [100, 0], 'b', 3000],
  ['the second is silent', [100, 0], [NEVER, 0], 'a', 100],
  ['the first has stopped', [100, 3 * HOUR], [2000, 0], 'b', 4000],
  ['the second has stopped, and the first is slow', [2000, 0], [100, 3 * HOUR], 'a', 4000],
])('a node that runs is believed, and soon, where %s', async (name, first, second, from, withinMs) => {
  const nodes = new Map([
    [`a ${name}`, first],
    [`b ${name}`, second],
  ])
  const answer = async (url: string) => {
    const [afterMs = 0, behindMs = 0] = nodes.get(url) ?? []
    await pause(afterMs)
    return { url, atMs: Date.now() - behindMs }
  }
  const began = Date.now()
  const asking = askNewest(
    [...nodes.keys()],
    async (url) => (await answer(url)).atMs,
    (urls) => askHedged(urls, answer),
  ).then(({ url }) => ({ url, tookMs: Date.now() - began }))
  await vi.advanceTimersByTimeAsync(20_000)
  const { url, tookMs } = await asking
  expect(url).toBe(`${from} ${name}`)
  expect(tookMs).toBeLessThanOrEqual(withinMs)
})
