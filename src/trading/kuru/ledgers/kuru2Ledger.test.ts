/*
 * Checks the newer ledger in two ways: the pure comparison of records with scanned slots, and the
 * stored list behind the add, close and read functions. The storage test runs on a fake IndexedDB,
 * whose import comes first so that it is in place before the ledger loads.
 */
import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { addKuru2Orders, closeKuru2Orders, type Kuru2OrderRecord, readKuru2Orders } from './kuru2Ledger.ts'
import { reconcileKuru2Orders } from './syncKuru2Orders.ts'

const order = (id: number, more: Partial<Kuru2OrderRecord> = {}): Kuru2OrderRecord => ({
  marketId: 'mon-usdc',
  orderId: String(id),
  slot: id,
  isBuy: true,
  price: 0.04,
  size: 500,
  postOnly: true,
  placedAt: 1,
  txHash: '0x1',
  status: 'open',
  ...more,
})

test('the book decides which orders are open, as far as it was read', () => {
  const unread = order(4, { marketId: 'weth-usdc' })
  const ledger = [order(1), order(2), order(3, { status: 'cancelled', closedAt: 5 }), unread]
  const scan = [
    { slot: 1, orderId: 1n },
    { slot: 2, orderId: 8n },
    { slot: 3, orderId: 3n },
  ]
  // Slot 2 now holds order 8, so order 2 is closed and 8 is foreign. Order 3 was cancelled here
  // but still rests, so it opens again without its `closedAt`.
  expect(reconcileKuru2Orders(ledger, new Map([['mon-usdc', scan]]), 77)).toEqual({
    next: [order(1), order(2, { status: 'closed', closedAt: 77 }), order(3), unread],
    open: [order(1), order(3), { ...unread, unverified: true }],
    foreign: [{ marketId: 'mon-usdc', slot: 2, orderId: '8' }],
    changed: true,
  })
  // A market without a scan proves nothing about its orders.
  expect(reconcileKuru2Orders(ledger, new Map()).changed).toBe(false)
})

test('a ledger keeps the newest 300, one for each id, and a closed order keeps its ending', async () => {
  await addKuru2Orders(
    '0xAB',
    Array.from({ length: 300 }, (_, id) => order(id)),
  )
  // Both writes start at once, and neither may lose the other's. The owner's letter case differs
  // from the first call on purpose.
  await Promise.all([addKuru2Orders('0xab', [order(7, { size: 9 })]), addKuru2Orders('0xab', [order(300)])])
  await closeKuru2Orders('0xab', 'mon-usdc', ['7'], 'closed')
  // Order 7 is closed already, so only 300 takes the new status.
  await closeKuru2Orders('0xab', 'mon-usdc', ['7', '300'], 'cancelled')
  const ledger = await readKuru2Orders('0xAb')
  expect(ledger.slice(0, 2)).toMatchObject([
    { orderId: '300', status: 'cancelled' },
    { orderId: '7', size: 9, status: 'closed' },
  ])
  // Adding 300 makes 301 records, so the last one, 299, drops out.
  expect([ledger.length, ledger.at(-1)?.orderId]).toEqual([300, '298'])
})
