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
const rows = [rowOf('monad', 'USDC', 20), rowOf('base', 'USDC', 300), rowOf('monad', 'MON', 900)]

test.each([
  ['usdc', 'monad', '5', { key: 'monad:usdc', amount: '5' }],
  ['USDC', 'monad', '25', { key: 'base:usdc', amount: '25' }],
  ['USDC', undefined, '5', { key: 'base:usdc', amount: '5' }],
  ['PEPE', 'monad', '5', { key: undefined, amount: '' }],
])('%s for a coin on %s, %s of them, are paid by %o', (symbol, chainId, amount, payment) =>
  expect(proposedPayment(rows, { symbol, chainId, amount })).toEqual(payment),
)
