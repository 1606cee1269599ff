import { expect, test } from 'vitest'

import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'

import { coinFor } from './coinFor.ts'

const held = (symbol: string, usd: number, more: Partial<ExternalHolding> = {}) =>
  ({ symbol, name: symbol, amount: 1, usd, change24h: null, ...more }) as ExternalHolding
const USDT = held('USDT', 50, { tronToken: { contract: 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t', decimals: 6 } })
const HOLDINGS = [held('BTC', 9), held('LTC', 8), held('TRX', 7), USDT, held('SUI', 1), held('APT', 2)]

const TRON = 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8'

test('an address that could be on Sui isn’t taken for one on Aptos because there is only APT', () => {
  expect(coinFor(`0x${'1f'.repeat(32)}`, [held('APT', 2)])).toBe('several')
})

test.each([
  ['Bitcoin', 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4', 'BTC'],
  ['Bitcoin, as its forks write them too', '3J98t1WpEZ73CNmQviecrnyiWrnqRhWNLy', 'BTC'],
  ['Tron, in its most valuable coin', TRON, 'USDT'],
  ['Sui or Aptos', `0x${'1f'.repeat(32)}`, 'several'],
  ['Dogecoin, of which there is none', 'DH5yaieqoZN36fDVciNyRueRGvGLR3mr7L', 'nothing on dogecoin'],
  ['an EVM network', '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', undefined],
  ['Solana', '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV', undefined],
  [
    'Osmosis, though Solana’s could read the same',
    'osmo1gnp3k9nvc4t2683q6am4939erprgd864xg5jcc',
    'nothing on osmosis',
  ],
  ['nobody', 'mira', undefined],
])('an address on %s', (_, address, symbol) => {
  const found = coinFor(address, HOLDINGS)
  expect(typeof found === 'object' ? (found.holding?.symbol ?? `nothing on ${found.network}`) : found).toBe(
    symbol,
  )
})
