import { expect, test } from 'vitest'

import { forgetOfflineKeys, hasOfflineKey, keepOfflineKey, offlineKeyOf } from './offlineKeys.ts'
import { sessionHooks } from './sessionHooks.ts'

test.each(['lock', 'wipe'] as const)(
  'a key is found in any case of its address, and is gone after a %s',
  async (event) => {
    const key = {}
    keepOfflineKey('0xAb', key)
    keepOfflineKey('0xCd', {})
    forgetOfflineKeys('0xcD')
    expect(offlineKeyOf('0xaB')).toBe(key)
    expect(hasOfflineKey('0xCd')).toBe(false)
    await sessionHooks[event].run(1000)
    expect(hasOfflineKey('0xAb')).toBe(false)
  },
)
