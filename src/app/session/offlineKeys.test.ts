import { expect, test } from 'vitest'

import { CONFIDENTIAL_LABELS, deriveConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'

import { forgetOfflineKeys, hasOfflineKey, keepOfflineKey, offlineKeyOf } from './offlineKeys.ts'
import { sessionHooks } from './sessionHooks.ts'

test.each(['lock', 'wipe'] as const)(
  'a key is found in any case of its address, and is gone after a %s',
  async (event) => {
    const key = deriveConfidentialKeys(new Uint8Array(32), CONFIDENTIAL_LABELS.quillane)
    keepOfflineKey('0xAb', key)
    keepOfflineKey('0xCd', { ...key })
    forgetOfflineKeys('0xcD')
    expect(offlineKeyOf('0xaB')).toBe(key)
    expect(hasOfflineKey('0xCd')).toBe(false)
    await sessionHooks[event].run(1000)
    expect(hasOfflineKey('0xAb')).toBe(false)
  },
)
