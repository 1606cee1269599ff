import { expect, test } from 'vitest'

import { currentRow } from './currentRow.ts'
import type { Portfolio, PortfolioRow } from './portfolio.ts'

const row = (symbol: string, ui: number) =>
  ({
    chainId: 'base',
    token: { chainId: 'base', address: symbol, symbol },
    raw: BigInt(ui),
    ui,
    usd: ui,
  }) as PortfolioRow

test.each<[string, Partial<Portfolio> | undefined, number]>([
  ['nothing is known yet', undefined, 5],
  ['some was sold', { rows: [row('USDC', 2)] }, 2],
  ['all was sold', { rows: [row('ETH', 1)] }, 0],
  ['its network is silent', { chainErrors: [{ chainId: 'base', error: '' }] }, 5],
  ['its network has yet to answer', { pendingChains: ['base'] }, 5],
])('an open page shows what is held now: %s', (_, portfolio, ui) => {
  const now = portfolio && ({ rows: [], chainErrors: [], ...portfolio } as unknown as Portfolio)
  expect(currentRow(now, row('USDC', 5)).ui).toBe(ui)
})
