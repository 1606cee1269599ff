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

const HOUR = 3_600_000
const NOW = 100 * HOUR

const read = (
  rows: PortfolioRow[],
  silent: string[] = [],
  pendingChains: string[] = [],
  isJustMade?: boolean,
) =>
  homeFacts(
    {
      rows,
      totalUsd: rows.reduce((sum, { usd }) => sum + (usd ?? 0), 0),
      chainErrors: silent.map((chainId) => ({ chainId, error: 'silent' })),
      pendingChains,
      fetchedAt: NOW,
    } as unknown as Portfolio,
    undefined,
    isJustMade,
  )
const nothingSince = (hours: number) => ({ ...coin('monad', 0n, 0), staleSince: NOW - hours * HOUR })

test.each([
  ['money', [coin('monad', 5n, 10)], [], [], { holds: 'yes', total: 10 }],
  ['nothing', [coin('monad', 0n, 0)], [], [], { holds: 'no', total: 0, staleSince: undefined }],
  [
    'nothing at home, and somebody else silent',
    [coin('monad', 0n, 0)],
    ['base'],
    [],
    { holds: 'unknown', isComing: false, total: undefined, silent: ['Base'] },
  ],
  [
    'money, and somebody else silent',
    [coin('base', 1n, 3)],
    ['monad'],
    [],
    { holds: 'yes', total: 3, missing: ['Monad'] },
  ],
  ['money that is last known', [coin('monad', 5n, 10)], ['monad'], [], { holds: 'yes', missing: [] }],
  [
    'nothing an hour ago, and silence since',
    [nothingSince(1)],
    ['monad'],
    [],
    { holds: 'no', total: 0, staleSince: NOW - HOUR },
  ],
  ['nothing two days ago, and silence since', [nothingSince(48)], ['monad'], [], { holds: 'unknown' }],
  [
    'nothing yet, and an answer on its way',
    [coin('base', 0n, 0)],
    [],
    ['monad'],
    { holds: 'unknown', isComing: true, total: undefined },
  ],
  [
    'somebody who is asked again after being silent',
    [coin('base', 0n, 0)],
    ['monad'],
    ['monad'],
    { holds: 'unknown', isComing: false },
  ],
  [
    'a coin without a price',
    [coin('monad', 5n, null)],
    [],
    [],
    { holds: 'yes', total: undefined, unpriced: ['MON'] },
  ],
  [
    'one of two coins without a price',
    [coin('monad', 5n, null), coin('base', 1n, 3, 'ETH')],
    [],
    [],
    { total: 3, unpriced: ['MON'] },
  ],
  ['test money', [coin('arc-testnet', 5n, 0)], [], [], { holds: 'yes', total: 0, unpriced: [] }],
  ['only what a stranger sent', [gift], [], [], { holds: 'no', total: 0, unpriced: [] }],
  [
    'a token without a price that was bought here',
    [{ ...gift, acquired: true }],
    [],
    [],
    { holds: 'yes', total: undefined, unpriced: ['GIFT'] },
  ],
])('%s', (_, rows, silent, pending, facts) => {
  expect(read(rows, silent, pending)).toMatchObject(facts)
})

test('no silence hides money from a wallet that was just made, unless some has come', () => {
  const nothing = { holds: 'no', total: 0, missing: [], staleSince: undefined }
  expect(read([], ['monad'], ['base'], true)).toMatchObject(nothing)
  expect(read([coin('base', 1n, 3)], ['monad'], [], true)).toMatchObject({ holds: 'yes', missing: ['Monad'] })
})

test('a network of which only a part could be read is named, and one of a person’s own by its name', () => {
  const chainErrors = [
    { chainId: 'monad', error: '', hasGaps: true },
    { chainId: 'custom-57073', name: 'Mine', error: '' },
  ]
  const rows = [coin('monad', 5n, 10)]
  const facts = homeFacts({ rows, totalUsd: 10, chainErrors } as unknown as Portfolio)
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
