import { expect, test } from 'vitest'

import type { Portfolio, PortfolioRow } from './portfolio.ts'
import { usdPriceOf } from './usdPriceOf.ts'

const USDC = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'
const row = (chainId: string, address: string, ui: number, usd: number | null) =>
  ({ chainId, token: { address }, ui, usd }) as PortfolioRow
const portfolio: Pick<Portfolio, 'rows' | 'settlementUsd'> = {
  rows: [row('monad', 'native', 4, 10), row('base', USDC, 0, 0), row('base', '0xabc', 2, null)],
  settlementUsd: { MON: 3, SOL: null, ETH: 2000, BNB: null, USDT0: 1 },
}

test.each([
  ['what the holding is worth', { chainId: 'monad', address: 'native', symbol: 'MON' }, 2.5],
  ['the price of a home coin', { chainId: 'base', address: 'native', symbol: 'ETH' }, 2000],
  ['one dollar for a known dollar coin', { chainId: 'base', address: USDC.toLowerCase(), symbol: 'X' }, 1],
  [
    'nothing for a stranger that calls itself USDC',
    { chainId: 'base', address: '0xabc', symbol: 'USDC' },
    null,
  ],
  [
    'nothing for the ETH of a network that the person added',
    { chainId: 'custom-7', address: 'native', symbol: 'ETH' },
    null,
  ],
  ['nothing for a coin without a price', { chainId: 'solana', address: 'native', symbol: 'SOL' }, null],
])('%s', (_, token, price) => {
  expect(usdPriceOf(portfolio, token)).toBe(price)
})

test('what the caller knows counts last', () => {
  expect(usdPriceOf(undefined, { chainId: 'base', address: '0xabc', symbol: 'ABC' }, 7)).toBe(7)
})
