import { toHex } from 'viem'
import { getBlock, getBlockNumber, getTransactionCount } from 'viem/actions'
import { expect, onTestFinished, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { chainById } from '#core/chains/chains.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { evmClientOver } from './evmClient.ts'

test('a silent first node holds up one read for a moment, and is still asked when no other answers', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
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
    const read = getBlockNumber(client, { cacheTime: 0 }).then((block) => [block, Date.now() - start])
    await vi.runAllTimersAsync()
    return read
  }
  expect(await read()).toEqual([2n, 2500])
  expect(await read()).toEqual([2n, 0])
  down.clear()
  down.add('https://b.example')
  expect(await read()).toEqual([1n, 2500])
  expect(await read()).toEqual([1n, 0])
})

test('a network whose only node takes five requests a second answers ten that come at once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const taken: number[] = []
  const fetch: Fetch = async () => {
    if (taken.filter((at) => at > Date.now() - 1000).length >= 5) return new Response('', { status: 429 })
    taken.push(Date.now())
    return Response.json({ jsonrpc: '2.0', id: 1, result: '0x1' })
  }
  const sonic = chainById('sonic')
  if (!sonic) throw new Error()
  const client = evmClientOver(sonic, fetch)
  const asked = Array.from({ length: 10 }, (_, at) =>
    getTransactionCount(client, { address: toHex(at, { size: 20 }) }),
  )
  await vi.runAllTimersAsync()
  expect(await Promise.all(asked)).toHaveLength(10)
})

test.each([
  ['the first node has stopped', [-3, 0], 2n, 1],
  ['the device’s clock is ahead', [-3, -3], 1n, 1],
  ['all is well', [0, 0], 1n, 0],
  ['the only node has stopped', [-3], 1n, 0],
  ['the first is a copy of the network that the person set', [-4, 0], 1n, 0],
])(
  'the chain is read from a node that has its newest block, where %s',
  async (_, hours, block, questions) => {
    const asked: number[] = []
    const fetch: Fetch = async (input, init) => {
      const { id, method } = JSON.parse(init?.body as string) as { id: number; method: string }
      const node = Number((input as string).at(-1))
      asked.push(node)
      const number = toHex(node + 1)
      const timestamp = toHex(Math.floor(Date.now() / 1000) + (hours[node] ?? 0) * 3600)
      const result = method === 'eth_blockNumber' ? number : { number, timestamp, transactions: [] }
      return Response.json({ jsonrpc: '2.0', id, result })
    }
    const monad = chainById('monad')
    if (!monad) throw new Error()
    const rpcs = hours.map((_hour, at) => `https://node.example/${hours.join()}/${at}`)
    useSettingsStore.setState({ rpcOverrides: { monad: 'https://node.example/-4,0/0' } })
    const client = evmClientOver({ ...monad, rpcs }, fetch)
    expect([(await getBlock(client)).number, await getBlockNumber(client, { cacheTime: 0 })]).toEqual([
      block,
      block,
    ])
    await getBlock(client)
    expect(asked.length).toBe(3 + questions * hours.length)
  },
)
