import { expect, test } from 'vitest'

import { type RecoverAsset, transferCall } from './recovery.ts'

const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'
const AUSD = '0x00000000eFE302BEAA2b3e6e1b18d08D69a9012a'
const WMON = '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A'
const USDC_ON_BASE = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'
const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

const usdc: RecoverAsset = { address: USDC, symbol: 'USDC', decimals: 6, balance: 5_000_000n }
const mon: RecoverAsset = { address: 'native', symbol: 'MON', decimals: 18, balance: 15n * 10n ** 18n }

test.each([
  ['the zero address', usdc, `0x${'0'.repeat(40)}`],
  ['the contract of the coin', usdc, USDC],
  ['the contract of another coin', usdc, AUSD],
  ['a coin of another network', mon, USDC_ON_BASE],
])('nothing goes to %s', (_, asset, to) => {
  expect(() => transferCall(asset, to, '5')).toThrow('Nobody could get the money back')
})

test('a person is paid, and MON beyond the ten that stay can be wrapped', () => {
  expect(transferCall(usdc, FRIEND, '5').to).toBe(USDC)
  expect(transferCall(mon, WMON, '5')).toEqual({ to: WMON, value: 5n * 10n ** 18n, data: '0x' })
  expect(() => transferCall(mon, WMON, '6')).toThrow('keep 10 MON')
})
