import 'fake-indexeddb/auto'

import { beforeEach, describe, expect, test } from 'vitest'

import { deleteKvDatabase, kvStore } from './kvStore.ts'

beforeEach(() => deleteKvDatabase())

describe('kvStore', () => {
  test('gives back what was stored, and nothing for an absent key', async () => {
    const bytes = Uint8Array.of(1, 2, 255)
    await kvStore.set('bytes', bytes)
    await kvStore.set('cleared', null)
    expect(await kvStore.get('bytes')).toEqual(bytes)
    expect(await kvStore.get('cleared')).toBeNull()
    expect(await kvStore.get('never written')).toBeUndefined()
    await kvStore.del('bytes')
    await kvStore.del('never written')
    expect(await kvStore.get('bytes')).toBeUndefined()
    await kvStore.clear()
    expect(await kvStore.get('cleared')).toBeUndefined()
  })

  test('add never overwrites', async () => {
    await kvStore.add('salt', 'mine')
    await expect(kvStore.add('salt', 'theirs')).rejects.toMatchObject({ name: 'ConstraintError' })
    expect(await kvStore.get('salt')).toBe('mine')
  })

  test('two updates at once lose nothing', async () => {
    const append = (entry: number) =>
      kvStore.update('list', (current) => [...(Array.isArray(current) ? (current as number[]) : []), entry])
    await Promise.all([1, 2, 3, 4, 5].map(append))
    expect(await kvStore.get('list')).toEqual([1, 2, 3, 4, 5])
  })

  test('a change that throws leaves the old value', async () => {
    const fault = new Error('not a list')
    await kvStore.set('list', 'old')
    await expect(
      kvStore.update('list', () => {
        throw fault
      }),
    ).rejects.toBe(fault)
    expect(await kvStore.get('list')).toBe('old')
  })

  test('a value that cannot be stored is refused, and the old one stays', async () => {
    await kvStore.set('key', 'old')
    await expect(kvStore.set('key', () => 1)).rejects.toMatchObject({ name: 'DataCloneError' })
    await expect(kvStore.update('key', () => () => 1)).rejects.toMatchObject({ name: 'DataCloneError' })
    expect(await kvStore.get('key')).toBe('old')
  })

  test('deleting waits no longer than asked for another tab, and the store starts anew afterwards', async () => {
    await kvStore.set('key', 'old')
    const other = await new Promise<IDBDatabase>((resolve) => {
      const request = indexedDB.open('zelvar')
      request.onsuccess = () => resolve(request.result)
    })
    await deleteKvDatabase(20)
    other.close()
    expect(await kvStore.get('key')).toBeUndefined()
  })
})
