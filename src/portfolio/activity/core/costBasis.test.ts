import { expect, test } from 'vitest'

import { buildCostBasis, positionPnl, type CostTrade } from './costBasis.ts'

const trade = (ts: number, paid: string, got: string, usdValue: number, more = {}): CostTrade => {
  const [inAmount, inSymbol = ''] = paid.split(' ')
  const [outAmount, outSymbol = ''] = got.split(' ')
  return {
    ts,
    inSymbol,
    inAmount: Number(inAmount),
    outSymbol,
    outAmount: Number(outAmount),
    usdValue,
    failed: false,
    ...more,
  }
}
const bought = trade(1, '100 USDC', '10 TOKEN', 100)

test.each([
  ['part of it sold', [trade(2, '4 TOKEN', '60 USDC', 60), bought], [6, 10, 60, 20]],
  ['more sold than was bought here', [bought, trade(2, '40 TOKEN', '600 USDC', 600)], [0, 0, 0, 50]],
  ['bought twice', [bought, trade(2, '300 USDC', '10 TOKEN', 300)], [20, 20, 400, 0]],
  ['a failed swap', [bought, trade(2, '4 TOKEN', '60 USDC', 60, { failed: true })], [10, 10, 100, 0]],
  ['a swap that nobody valued', [bought, trade(2, '4 TOKEN', '60 USDC', 0)], [10, 10, 100, 0]],
  ['sold for itself', [bought, trade(2, '5 TOKEN', '5 TOKEN', 100)], [10, 15, 150, 50]],
])('%s', (_, trades, [qty, avgCost, costBasis, realizedPnl]) => {
  expect(buildCostBasis(trades).get('TOKEN')).toEqual({
    symbol: 'TOKEN',
    qty,
    avgCost,
    costBasis,
    realizedPnl,
  })
})

test('a position is worth what is still held of it, at a known price', () => {
  const position = buildCostBasis([bought, trade(2, '4 TOKEN', '60 USDC', 60)]).get('TOKEN')
  expect(positionPnl(position, 12, 3)).toMatchObject({
    qty: 3,
    costBasis: 30,
    marketValue: 36,
    unrealizedPnl: 6,
    unrealizedPct: 0.2,
    realizedPnl: 20,
  })
  expect(positionPnl(position, null, 6)).toMatchObject({ costBasis: 60, unrealizedPnl: null })
  expect(positionPnl(position, 0, 0)).toMatchObject({ qty: 6, unrealizedPnl: null })
})

test('a closed position shows only what it brought, and nothing when that is nothing', () => {
  const closed = (usd: number) => buildCostBasis([bought, trade(2, '10 TOKEN', '1 ETH', usd)]).get('TOKEN')
  expect(positionPnl(closed(80), 12, 0)).toMatchObject({ qty: 0, realizedPnl: -20, unrealizedPnl: null })
  expect(positionPnl(closed(100), 12, 0)).toBeNull()
})
