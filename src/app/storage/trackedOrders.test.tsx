/*
 * Runs the order ledger against an in-memory IndexedDB, with separate ledger instances in one
 * process standing for tabs. The tests put orders into the store, let a fake service answer,
 * either through a loop that polls every 5 ms or through a single question, and then compare what
 * is stored, reported or rendered. The database is deleted before each test, so no orders carry
 * over.
 */
import 'fake-indexeddb/auto'

import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { isRecord } from '#lib/isRecord.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'

import { trackedOrders, type TrackedOrdersOptions } from './trackedOrders.ts'
import { useTrackedOrders } from './useTrackedOrders.ts'

interface Order {
  id: string
  status: 'open' | 'done'
  depositTx?: string
}

beforeEach(() => deleteKvDatabase())
afterEach(cleanup)

/** The ledger as one tab sees it. */
const openTab = (checkStatus: TrackedOrdersOptions<Order>['checkStatus'], onFinal = (_: Order) => {}) =>
  trackedOrders<Order>({
    keyOf: (owner) => `orders:${owner}`,
    keep: 50,
    idOf: ({ id }) => id,
    isItem: (value): value is Order => isRecord(value),
    isFinal: ({ status }) => status === 'done',
    checkStatus,
    everyMs: 5,
    onFinal,
  })
const settle = (stored: Order): Order => ({ ...stored, status: 'done' })

test('stored orders resume in two tabs, end once, and are not held up by one that fails', async () => {
  await kvStore.set('orders:mira', [
    { id: 'broken', status: 'open' },
    { id: 'good', status: 'open' },
  ])
  const onFinal = vi.fn<(order: Order) => void>()
  let failures = 0
  const check = async ({ id }: Order) => (id === 'good' ? settle : Promise.reject(new Error(`${++failures}`)))
  const stops = [openTab(check, onFinal), openTab(check, onFinal)].map((tab) => tab('mira').follow())
  // `broken` fails once per round in each tab, so seven failures mean at least four rounds in one
  // of them. By then `good` has had repeated chances to be reported twice.
  await vi.waitUntil(() => failures > 6, 10_000)
  for (const stop of stops) stop()
  // Both tabs may receive `settle` for the same order, but the later patch finds it already final
  // and leaves it alone, so `onFinal` isn't called again.
  expect(onFinal.mock.calls).toEqual([[{ id: 'good', status: 'done' }]])
  expect(await openTab(check)('mira').readOpen()).toEqual([{ id: 'broken', status: 'open' }])
})

test.each([
  ['keeps what was written meanwhile', false, 'done'],
  ['writes nothing after the stop', true, 'open'],
])('a slow answer %s', async (_, stopped, status) => {
  let answer: ((change: typeof settle) => void) | undefined
  // `??=` keeps the resolver of the first check only, so the test decides when that answer
  // arrives.
  const orders = openTab(() => new Promise((resolve) => (answer ??= resolve)))('mira')
  await orders.add({ id: 'a', status: 'open' })
  const stop = orders.follow()
  await vi.waitUntil(() => answer, 10_000)
  // The pending check was given the order without `depositTx`. Its answer is a function applied to
  // the stored order, so '0x1' survives the change of status.
  await orders.patch('a', (order) => ({ ...order, depositTx: '0x1' }))
  if (stopped) stop()
  answer?.(settle)
  // Transactions run in order, so the second read comes after any write that the answer began.
  await orders.read()
  expect(await orders.read()).toEqual([{ id: 'a', status, depositTx: '0x1' }])
  stop()
})

test('a screen follows its owner’s orders, and never shows another’s or takes unreadable for empty', async () => {
  await kvStore.set('orders:noah', 'damaged')
  const of = openTab(async () => settle)
  const { result, rerender } = renderHook((owner) => useTrackedOrders(of(owner)), { initialProps: 'mira' })
  await of('mira').add({ id: 'a', status: 'open' })
  await waitFor(() => expect(result.current.orders).toEqual([{ id: 'a', status: 'done' }]))
  rerender('noah')
  // Checked right after the rerender, before any read for noah can finish: mira's orders must
  // already be gone.
  expect(result.current.orders).toBeUndefined()
  await waitFor(() => expect(result.current).toMatchObject({ orders: undefined, unreadable: true }))
})

test('whoever asks once learns what is still open, and whether the service has said so', async () => {
  await kvStore.set(
    'orders:mira',
    ['settled', 'waits', 'silent', 'broken'].map((id) => ({ id, status: 'open' })),
  )
  const { stillOpen, read } = openTab(async ({ id }) => {
    if (id === 'silent') return undefined
    if (id === 'broken') throw new Error('offline')
    // Handing back the stored order unchanged still counts as an answer, unlike `undefined` or an
    // error.
    return id === 'settled' ? settle : (stored) => stored
  })('mira')
  expect((await stillOpen(1000)).map(({ order, isAnswered }) => [order.id, isAnswered])).toEqual([
    ['waits', true],
    ['silent', false],
    ['broken', false],
  ])
  expect((await read())[0]).toEqual({ id: 'settled', status: 'done' })
})
