/*
 * Runs both storage questions against stubbed globals: four states of `navigator.storage` outside
 * an extension, then an extension page. The stubs are undone after each test, so a leftover
 * `location` or `chrome` can't send a later test down the permission path.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'

import { hasDurableStorage, requestDurableStorage } from './durableStorage.ts'

afterEach(() => vi.unstubAllGlobals())

describe('durable storage', () => {
  // A function, so that the rejection arises only when asked for: a promise rejected up front
  // would count as unhandled.
  const refuse = () => Promise.reject(new Error('no'))
  test.each([
    ['granted', { persist: async () => true, persisted: async () => true }, true],
    ['refused', { persist: async () => false, persisted: async () => false }, false],
    ['failing', { persist: refuse, persisted: refuse }, false],
    ['missing', undefined, false],
  ])('%s', async (_, storage, expected) => {
    vi.stubGlobal('navigator', { storage })
    expect(await requestDurableStorage()).toBe(expected)
    expect(await hasDurableStorage()).toBe(expected)
  })

  test('an extension page asks for its permission instead', async () => {
    const contains = vi.fn<(wanted: object) => Promise<boolean>>(async () => true)
    // Without `storage` the other path would throw and give false, so true can only come from
    // `contains`.
    vi.stubGlobal('navigator', {})
    vi.stubGlobal('location', { protocol: 'chrome-extension:' })
    vi.stubGlobal('chrome', { permissions: { contains } })
    expect(await hasDurableStorage()).toBe(true)
    expect(contains).toHaveBeenCalledWith({ permissions: ['unlimitedStorage'] })
  })
})
