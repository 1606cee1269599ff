import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { isRecord } from './isRecord.ts'
import { deleteKvDatabase, kvStore } from './kvStore.ts'
import { recordList } from './recordList.ts'

interface Order {
  id: string
  state: string
}

const orders = recordList<Order>({
  key: 'orders',
  keep: 3,
  idOf: ({ id }) => id,
  isItem: (value): value is Order => isRecord(value) && typeof value['state'] === 'string',
})
const order = (id: string, state = 'open'): Order => ({ id, state })

beforeEach(() => deleteKvDatabase())

test('the newest come first, and what is too much falls off at the old end', async () => {
  expect(await orders.read()).toEqual([])
  for (const id of ['a', 'b', 'c', 'd']) await orders.add(order(id))
  expect((await orders.read()).map(({ id }) => id)).toEqual(['d', 'c', 'b'])
})

test('an id is there once: add keeps the old record, save and patch change it where it stands', async () => {
  await orders.add(order('a'))
  await orders.add(order('b'))
  await orders.add(order('a', 'again'))
  expect(await orders.read()).toEqual([order('b'), order('a')])
  await orders.save(order('a', 'done'))
  await orders.patch('b', (old) => ({ ...old, state: 'sent' }))
  await orders.patch('gone', () => order('x'))
  expect(await orders.read()).toEqual([order('b', 'sent'), order('a', 'done')])
})

test('changes made at once all hold', async () => {
  await Promise.all([
    orders.add(order('a')),
    orders.save(order('b')),
    orders.patch('a', (old) => ({ ...old, state: 'sent' })),
  ])
  expect(await orders.read()).toEqual([order('b'), order('a', 'sent')])
})

test('a record of another version is not shown and not lost', async () => {
  const foreign = { id: 'new', phase: 2 }
  await kvStore.set('orders', [foreign, order('a')])
  await orders.save(order('b'))
  expect(await orders.read()).toEqual([order('b'), order('a')])
  expect(await kvStore.get('orders')).toContainEqual(foreign)
})

test('a list that cannot be read is not empty: reading and changing it fail, and it stays', async () => {
  await kvStore.set('orders', 'damaged')
  await expect(orders.read()).rejects.toThrow('"orders"')
  await expect(orders.add(order('a'))).rejects.toThrow('"orders"')
  expect(await kvStore.get('orders')).toBe('damaged')
})
