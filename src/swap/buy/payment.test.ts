import { expect, test } from 'vitest'

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { proposedRow } from './payment.ts'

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
  ['usdc', 'monad', '5', 'monad'],
  ['USDC', 'monad', '25', 'base'],
  ['USDC', undefined, '5', 'base'],
  ['PEPE', 'monad', '5', undefined],
])('%s for a coin on %s, %s of them, comes from %s', (symbol, chainId, amount, from) =>
  expect(proposedRow(rows, { symbol, chainId, amount })?.chainId).toBe(from),
)
