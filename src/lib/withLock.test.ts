import { afterEach, expect, test, vi } from 'vitest'

import { withLock } from './withLock.ts'

afterEach(() => vi.unstubAllGlobals())

const pause = () => new Promise((resolve) => setTimeout(resolve, 1))

test('without platform locks, work under one name runs one after the other, also after a failure', async () => {
  vi.stubGlobal('navigator', {})
  const seen: string[] = []
  const work = (name: string) => async () => {
    seen.push(`${name} starts`)
    await pause()
    seen.push(`${name} ends`)
    if (name === 'b') throw new Error('b failed')
    return name
  }
  const results = await Promise.allSettled(['a', 'b', 'c'].map((name) => withLock('list', work(name))))
  expect(seen).toEqual(['a starts', 'a ends', 'b starts', 'b ends', 'c starts', 'c ends'])
  expect(results.map((result) => result.status)).toEqual(['fulfilled', 'rejected', 'fulfilled'])
})

test('other names do not wait', async () => {
  vi.stubGlobal('navigator', {})
  const inner = await withLock('a', () => withLock('b', async () => 'both held'))
  expect(inner).toBe('both held')
})

test('the platform keeps the order across tabs where it can', async () => {
  const request = vi.fn<(name: string, work: () => Promise<unknown>) => Promise<unknown>>((_, work) => work())
  vi.stubGlobal('navigator', { locks: { request } })
  expect(await withLock('list', async () => 7)).toBe(7)
  expect(request.mock.calls[0]?.[0]).toBe('list')
})
