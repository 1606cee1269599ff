import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import type { Fetch } from '#lib/http/serviceFetch.ts'

import { createEsploraClient } from './createEsploraClient.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const id = (at: number) => String(at).padStart(64, '0')
const tx = (at: number, confirmed = true) => ({ txid: id(at), status: { confirmed }, vin: [], vout: [] })

/** Answers in turn, and notes when it was asked for what. */
function service(...answers: (unknown[] | Record<string, unknown> | number | string | Error)[]) {
  const asked: string[] = []
  const start = Date.now()
  const fetch = (async (url: string, init?: RequestInit) => {
    asked.push(`${(Date.now() - start) / 1000}s ${init?.method ?? 'GET'} ${url}`)
    const answer = answers.length > 1 ? answers.shift() : answers[0]
    if (answer instanceof Error) throw answer
    if (typeof answer === 'number') return new Response('busy', { status: answer })
    return new Response(typeof answer === 'string' ? answer : JSON.stringify(answer))
  }) as Fetch
  return { asked, client: createEsploraClient('/api', fetch) }
}

/** Lets all waiting pass. */
async function settle<Value>(pending: Promise<Value>): Promise<Value | string> {
  const settled = pending.catch((error: Error) => error.message)
  await vi.advanceTimersByTimeAsync(200_000)
  return settled
}

test('a long history is read page by page, each transaction once', async () => {
  const first = [tx(99, false), ...Array.from({ length: 25 }, (_, at) => tx(at))]
  const { asked, client } = service(first, [tx(24), tx(25)])
  const txs = await settle(client.addressTxs('tb1x/../y'))
  expect(txs).toHaveLength(27)
  expect(asked).toEqual([
    '0s GET /api/address/tb1x%2F..%2Fy/txs',
    `0.25s GET /api/address/tb1x%2F..%2Fy/txs/chain/${id(24)}`,
  ])
})

test('requests go one at a time, and a busy service is asked again later', async () => {
  const { asked, client } = service(503, new TypeError('Failed to fetch'), 'aa', 'bb')
  expect(await settle(Promise.all([client.txHex(id(1)), client.txHex(id(2))]))).toEqual(['aa', 'bb'])
  expect(asked.map((line) => line.split(' ')[0])).toEqual(['0s', '1s', '3s', '3.25s'])
})

test.each([
  [429, 'The Bitcoin data source is rate-limiting this device. Wait a minute and refresh.', 6],
  [500, 'The Bitcoin data source answers with an error (HTTP 500). Try again later.', 6],
  [400, 'The Bitcoin data source answers with an error (HTTP 400). Try again later.', 1],
  [404, 'Bitcoin data source: transaction not found', 1],
])('a status %i ends as "%s"', async (status, said, times) => {
  const { asked, client } = service(status)
  expect(await settle(client.txHex(id(1)))).toBe(said)
  expect(asked).toHaveLength(times)
})

test('a transaction is offered once, whatever the answer', async () => {
  const { asked, client } = service(503)
  expect(await settle(client.broadcast('00'))).toBe('Bitcoin broadcast failed: HTTP 503')
  expect(asked).toEqual(['0s POST /api/tx'])
})

test('what is no transaction id never becomes a path', async () => {
  const { asked, client } = service([{ ...tx(1), txid: '../../fee-estimates' }])
  expect(await settle(client.addressTxs('x'))).toContain('something else than a transaction id')
  expect(await settle(client.tx('../tx'))).toContain('something else than a transaction id')
  expect(asked).toHaveLength(1)
})

test.each([
  [{ 1: 9, 2: 5.1, 3: 4 }, 5.1],
  [{ 3: 4, 6: 3 }, 4],
  [{ 144: 1 }, 'The Bitcoin data source gave no fee rate.'],
  [503, 'The Bitcoin data source answers with an error (HTTP 503). Try again later.'],
])('of %o the fee rate is %s', async (estimates, rate) => {
  expect(await settle(service(estimates).client.feeRate())).toBe(rate)
})
