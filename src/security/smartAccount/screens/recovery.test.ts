import { expect, test } from 'vitest'

import { type RecoverAsset, transferCall } from './recovery.ts'

const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'
const WMON = '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A'
const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

const usdc: RecoverAsset = { address: USDC, symbol: 'USDC', decimals: 6, balance: 5_000_000n }
const mon: RecoverAsset = { address: 'native', symbol: 'MON', decimals: 18, balance: 15n * 10n ** 18n }

test('a person is paid, and MON beyond the ten that stay can be wrapped', () => {
  expect(transferCall(usdc, FRIEND, '5').to).toBe(USDC)
  expect(transferCall(mon, WMON, '5')).toEqual({ to: WMON, value: 5n * 10n ** 18n, data: '0x' })
  expect(() => transferCall(mon, WMON, '6')).toThrow('keep 10 MON')
})
