import { expect, test } from 'vitest'

import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { homeFacts } from './homeFacts.ts'

function coin(chainId: string, raw: bigint, usd: number | null, symbol = 'MON'): PortfolioRow {
  const token = { chainId, address: 'native', symbol, decimals: 18 }
  const none = { change24h: null, change7d: null, change30d: null, spark: null, acquired: false }
  return { chainId, chainName: chainId, token, raw, ui: Number(raw), usd, ...none }
}

const gift = { ...coin('base', 9n, null, 'GIFT') }
gift.token = { ...gift.token, address: '0x00000000000000000000000000000000000000aa' }

const read = (rows: PortfolioRow[], silent: string[] = [], pendingChains: string[] = []) =>
  homeFacts(
    {
      rows,
      totalUsd: rows.reduce((sum, { usd }) => sum + (usd ?? 0), 0),
      chainErrors: silent.map((chainId) => ({ chainId, error: 'silent' })),
      pendingChains,
    } as unknown as Portfolio,
    'monad',
  )

test.each([
  ['money', [coin('monad', 5n, 10)], [], [], { state: 'held', total: 10 }],
  ['nothing', [coin('monad', 0n, 0)], [], [], { state: 'empty', total: 0 }],
  [
    'nothing at home, a far network silent',
    [coin('monad', 0n, 0)],
    ['base'],
    [],
    { state: 'empty', missing: ['Base'] },
  ],
  ['home silent', [coin('base', 0n, 0)], ['monad'], [], { state: 'silent', total: undefined }],
  [
    'home silent, money elsewhere',
    [coin('base', 1n, 3)],
    ['monad'],
    [],
    { state: 'held', total: 3, missing: ['Monad'] },
  ],
  [
    'home silent, its last rows there',
    [coin('monad', 5n, 10)],
    ['monad'],
    [],
    { state: 'held', missing: [] },
  ],
  ['home still answering', [coin('base', 0n, 0)], [], ['monad'], { state: 'loading', total: undefined }],
  [
    'a coin without a price',
    [coin('monad', 5n, null)],
    [],
    [],
    { state: 'held', total: undefined, unpriced: ['MON'] },
  ],
  [
    'one of two coins without a price',
    [coin('monad', 5n, null), coin('base', 1n, 3, 'ETH')],
    [],
    [],
    { total: 3, unpriced: ['MON'] },
  ],
  ['test money', [coin('arc-testnet', 5n, 0)], [], [], { state: 'held', total: 0, unpriced: [] }],
  ['only what a stranger sent', [gift], [], [], { state: 'empty', total: 0, unpriced: [] }],
  [
    'a token without a price that was bought here',
    [{ ...gift, acquired: true }],
    [],
    [],
    { state: 'held', total: undefined, unpriced: ['GIFT'] },
  ],
])('%s', (_, rows, silent, pending, facts) => {
  expect(read(rows, silent, pending)).toMatchObject(facts)
})

test('a network of which only a part could be read is named, and one of a person’s own by its name', () => {
  const chainErrors = [
    { chainId: 'monad', error: '', hasGaps: true },
    { chainId: 'custom-57073', name: 'Mine', error: '' },
  ]
  const rows = [coin('monad', 5n, 10)]
  const facts = homeFacts({ rows, totalUsd: 10, chainErrors } as unknown as Portfolio, 'monad')
  expect(facts.missing).toEqual(['Monad', 'Mine'])
})

test.each([
  ['all of it', 10, 0, 700],
  ['most of it', 10, 3, 700],
  ['a little of it', 1, 30, undefined],
])('a total counts as old by what is old in it: %s', (_how, oldUsd, freshUsd, since) => {
  const old = { ...coin('monad', 5n, oldUsd), staleSince: 700 }
  expect(read([old, coin('base', 1n, freshUsd)], ['monad']).staleSince).toBe(since)
})
