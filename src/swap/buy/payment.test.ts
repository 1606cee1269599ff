import { expect, test } from 'vitest'

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { proposedPayment } from './payment.ts'

const rowOf = (chainId: string, symbol: string, ui: number) =>
  ({
    chainId,
    ui,
    usd: ui,
    raw: BigInt(ui),
    token: { chainId, symbol, address: symbol, decimals: 0 },
  }) as PortfolioRow
const rows = [
  rowOf('ethereum', 'USDC', 400),
  rowOf('monad', 'USDC', 60),
  rowOf('base', 'USDC', 300),
  rowOf('monad', 'MON', 30),
  rowOf('solana', 'SOL', 3),
]

test.each([
  ['usdc', 'monad', '5', { key: 'monad:usdc', amount: '5' }],
  ['USDC', 'monad', '65', { key: 'base:usdc', amount: '65' }],
  ['USDC', 'monad', '350', { key: 'ethereum:usdc', amount: '350' }],
  ['USDC', 'monad', '500', { key: 'ethereum:usdc', amount: '500' }],
  ['USDC', 'monad', '', { key: 'monad:usdc', amount: '' }],
  ['PEPE', 'monad', '5', { key: undefined, amount: '' }],
  [undefined, 'monad', '', { key: 'monad:usdc', amount: '' }],
  [undefined, 'ethereum', '', { key: 'ethereum:usdc', amount: '' }],
  // $3 there are hardly enough.
  [undefined, 'solana', '', { key: 'base:usdc', amount: '' }],
])('%s for a coin on %s, %s of them, are paid by %o', (symbol, chainId, amount, payment) =>
  expect(proposedPayment(rows, { symbol, chainId, amount })).toEqual(payment),
)
