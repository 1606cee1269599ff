import { getBlockNumber } from 'viem/actions'
import { beforeEach, expect, test, vi } from 'vitest'

import { chainById } from '#core/chains/chains.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { evmClientOver } from './evmClient.ts'

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

test('a node that gives no answer in time holds up one read, and is still asked when no other answers', async () => {
  const down = new Set(['https://a.example'])
  const fetch: Fetch = async (input, init) => {
    const url = (input as string).replace(/\/$/, '')
    if (down.has(url))
      return new Promise((_, reject) => {
        init?.signal?.addEventListener('abort', () => reject(new DOMException('', 'AbortError')))
      })
    return Response.json({ jsonrpc: '2.0', id: 1, result: url === 'https://a.example' ? '0x1' : '0x2' })
  }
  const monad = chainById('monad')
  if (!monad) throw new Error()
  const client = evmClientOver({ ...monad, rpcs: ['https://a.example', 'https://b.example'] }, fetch)
  const read = async () => {
    const start = Date.now()
    const block = getBlockNumber(client, { cacheTime: 0 })
    await vi.runAllTimersAsync()
    return [await block, Date.now() - start > 1_000]
  }
  expect(await read()).toEqual([2n, true])
  expect(await read()).toEqual([2n, false])
  down.clear()
  down.add('https://b.example')
  expect(await read()).toEqual([1n, true])
  expect(await read()).toEqual([1n, false])
})
