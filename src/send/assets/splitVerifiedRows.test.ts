import { expect, test } from 'vitest'

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import { matchesAssetQuery, splitVerifiedRows } from './splitVerifiedRows.ts'

const row = (
  symbol: string,
  usd: number | null,
  rest: Partial<PortfolioRow> = {},
  address = symbol === 'ETH' ? 'native' : '0xabcdef',
) =>
  ({
    chainName: 'Base',
    ui: 1,
    usd,
    acquired: false,
    ...rest,
    token: { chainId: 'base', symbol, address },
  }) as PortfolioRow

test('what nobody checked stands apart, unless it was bought here or is worth something', () => {
  const { main, unverified } = splitVerifiedRows([
    row('USDC', 10),
    row('low', 0.4),
    row('Mid', 0.5),
    row('bought', null, { acquired: true }),
    row('ETH', 0.1),
    row('gone', 90, { ui: 0 }),
    row('abc', 0.5, { chainName: 'Monad' }),
    row('ABC', 0.5),
  ])
  expect(main.map(({ token, chainName }) => `${token.symbol} ${chainName}`)).toEqual([
    'ABC Base',
    'abc Monad',
    'Mid Base',
    'ETH Base',
    'bought Base',
  ])
  expect(unverified.map(({ token }) => token.symbol)).toEqual(['USDC', 'low'])
})

test.each([
  ['', true],
  [' et', true],
  ['ethereum', true],
  ['bas', true],
  ['cdef', false],
  ['0xabcd', true],
  ['sol', false],
])('"%s" finds ETH on Base: %s', (query, found) => {
  expect(matchesAssetQuery(row('ETH', 1, {}, '0xabcdef'), query)).toBe(found)
})
