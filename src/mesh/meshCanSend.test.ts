/*
 * Checks when a payment goes to the relay, with the browser's online flag and fetch replaced by
 * stubs. An undefined status stands for a request that fails.
 */
import { afterEach, expect, test, vi } from 'vitest'

import { meshCanSend } from './meshCanSend.ts'

// Otherwise one case's stubs would leak into the next.
afterEach(() => vi.unstubAllGlobals())

test.each([
  ['without a network', 'monad', false, 200, true],
  ['on a Wi-Fi without internet', 'monad', true, undefined, true],
  ['while nodes answer', 'monad', true, 200, false],
  ['while a node refuses', 'monad', true, 429, false],
  ['on another network', 'base', false, undefined, false],
])('%s', async (_, chain, onLine, status, goesToRelay) => {
  vi.stubGlobal('navigator', { onLine })
  vi.stubGlobal('fetch', async () => {
    if (status === undefined) throw new TypeError('Failed to fetch')
    return new Response('{}', { status })
  })
  expect(await meshCanSend({ id: chain, rpcs: ['https://node.test'] })).toBe(goesToRelay)
})
