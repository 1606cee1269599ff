import { afterEach, expect, test, vi } from 'vitest'

import { backendClient } from '#config/backendClient.ts'
import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { createBackendClient } from '#lib/http/createBackendClient.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import type { ChainBalance } from './chainBalance.ts'
import { getMidnightBalance } from './midnight/getMidnightBalance.ts'
import { getMoneroBalance } from './monero/getMoneroBalance.ts'
import { decodeQuantusAccount } from './quantus/quantusAccount.ts'
import { getStellarBalance } from './stellar/getStellarBalance.ts'
import { getTonBalance } from './ton/tonBalances.ts'
import { getTronBalance } from './tron/tronBalances.ts'
import { getXrpBalance } from './xrp/getXrpBalance.ts'

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** One answer for each request; a number is an HTTP status. */
const answering = (...answers: unknown[]) =>
  vi.fn<Fetch>(async () => {
    const answer = answers.shift()
    return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json(answer)
  })
const rawOf = ({ available, raw }: ChainBalance) => (available ? raw : 'unknown')
const monero = (address: string, fetch: Fetch, lws = 'https://own.test') =>
  getMoneroBalance(address, 'view', { lws, fetch })

test.each([
  ['XRP from the second server', getXrpBalance, [503, { result: { error: 'actNotFound' } }], 0n],
  ['XRP from no server', getXrpBalance, [503, {}, { result: { error: 'tooBusy' } }], 'unknown'],
  [
    'Stellar with other assets only',
    getStellarBalance,
    [{ balances: [{ asset_type: 'credit_alphanum4', balance: '9' }] }],
    0n,
  ],
  ['Stellar without a list', getStellarBalance, [{}], 'unknown'],
  ['TON refusing', getTonBalance, [{ ok: false, result: '5' }], 'unknown'],
  [
    'Tron failing with status 200',
    getTronBalance,
    [{ Error: 'class java.lang.NullPointerException' }],
    'unknown',
  ],
  ['Tron below zero', getTronBalance, [{ balance: -4 }], 'unknown'],
  ['Monero after a failed login', monero, [500, { total_received: '9', total_sent: '2' }], 7n],
  ['Monero with more sent than received', monero, [{}, { total_received: '2', total_sent: '9' }], 0n],
  ['Monero without a sum', monero, [{}, { total_sent: '0' }], 'unknown'],
])('%s', async (_, read, answers, raw) => {
  const fetch = answering(...answers)
  expect(rawOf(await read('address', fetch))).toBe(raw)
  expect(fetch).toHaveBeenCalledTimes(answers.length)
})

test.each([
  [`${GATEWAY_BASE}/mlws`, 'the-key'],
  ['https://own.test/mlws', null],
])('the light-wallet server at %s gets the backend key %s', async (lws, key) => {
  const withKey = createBackendClient({ base: GATEWAY_BASE, key: 'the-key' })
  vi.spyOn(backendClient, 'headersFor').mockImplementation(withKey.headersFor)
  const fetch = answering(
    {},
    { total_received: '1', locked_funds: '500000000000', scanned_height: 427, blockchain_height: 1000 },
  )
  expect(await monero('address', fetch, lws)).toMatchObject({ lockedXmr: 0.5, syncProgress: 0.427 })
  expect(fetch.mock.calls.map(([, init]) => new Headers(init?.headers).get('x-zelvar-key'))).toEqual([
    key,
    key,
  ])
})

test('a Quantus record: frozen coins are not spendable, and a short one is refused', () => {
  const u128 = (byte: string) => byte.padEnd(32, '0')
  const record = (frozen: string) => `0x${u128('07')}${u128('64')}${u128('03')}${u128(frozen)}${u128('')}`
  expect(decodeQuantusAccount(record('0a'))).toEqual({
    nonce: 7,
    free: 100n,
    reserved: 3n,
    frozen: 10n,
    spendable: 90n,
  })
  expect(decodeQuantusAccount(record('ff')).spendable).toBe(0n)
  expect(() => decodeQuantusAccount(record('0a').slice(0, -2))).toThrow('Unexpected Quantus account layout')
})

const output = (outputIndex: number, value: string, tokenType = '0'.repeat(64)) => ({
  intentHash: 'a',
  outputIndex,
  value,
  tokenType,
})
const next = (unshieldedTransactions: object) => ({
  type: 'next',
  payload: { data: { unshieldedTransactions } },
})
const received = next({ createdUtxos: [output(0, '5'), output(1, '30'), output(2, '900', 'f'.repeat(64))] })
const caughtUp = next({ highestTransactionId: 2 })

test.each([
  ['spent and foreign outputs', [received, next({ spentUtxos: [output(0, '5')] }), caughtUp], 30n],
  ['progress before the history', [caughtUp, received], 35n],
  ['a history that breaks off', [received], 'unknown'],
  ['an error', [received, { type: 'error' }], 'unknown'],
  ['silence', [], 'unknown'],
])('Midnight: %s', async (_, messages, raw) => {
  vi.useFakeTimers()
  const socket = Object.assign(new EventTarget(), { send: () => undefined, close: vi.fn<() => void>() })
  vi.stubGlobal('WebSocket', function connect() {
    return socket
  })
  const balance = getMidnightBalance('address')
  socket.dispatchEvent(new Event('open'))
  for (const message of messages)
    socket.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(message) }))
  vi.advanceTimersByTime(2500)
  expect(rawOf(await balance)).toBe(raw)
  expect([socket.close.mock.calls.length, vi.getTimerCount()]).toEqual([1, 0])
})
