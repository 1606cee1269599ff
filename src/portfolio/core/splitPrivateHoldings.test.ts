import { expect, test } from 'vitest'

import type { ExternalHolding } from './externalHolding.ts'
import { homeFacts } from './homeFacts.ts'
import type { Portfolio } from './portfolio.ts'
import { splitPrivateHoldings } from './splitPrivateHoldings.ts'

const MINUTE = 60_000
const holding = (
  symbol: string,
  amount: number | null,
  usd: number | null,
  more?: Partial<ExternalHolding>,
): ExternalHolding => ({
  symbol,
  name: symbol,
  amount,
  usd,
  change24h: null,
  ...more,
})
const READ = { loading: false, unread: [], unreadPrivate: [] }
const snapshot = { zat: '250000000', height: 9, at: 0 }
const ZEC = holding('ZEC', 1.5, 60, { price: 40 })

test.each([
  ['both parts', [ZEC], snapshot, 30 * MINUTE, { total: 4, usd: 160, stale: false }],
  ['an old scan', [ZEC], snapshot, 31 * MINUTE, { total: 4, stale: true, amountStale: false }],
  ['only a scan', [], snapshot, 0, { total: 2.5, usd: null }],
  ['a price from the value', [holding('ZEC', 2, 50)], snapshot, 0, { price: 25, usd: 112.5 }],
  ['an unreadable scan', [ZEC], { ...snapshot, zat: '-1' }, 0, { shielded: null, total: 1.5, usd: 60 }],
  ['nothing known', [holding('ZEC', null, null)], undefined, 0, { total: null, usd: null }],
])('Zcash with %s', (_, holdings, scan, now, summary) => {
  expect(splitPrivateHoldings(holdings, scan, now).zec).toMatchObject(summary)
})

test('tokens that borrow a private coin’s symbol stay public', () => {
  const split = splitPrivateHoldings(
    [
      holding('ZEC', 1, 1, { nearToken: { contractId: 'zec.near', decimals: 8 } }),
      holding('XMR', 1, 2, { algorandAsset: { assetId: '7', decimals: 6, risky: false } }),
      holding('XMR', 1, 400),
    ],
    undefined,
    0,
  )
  expect(split).toMatchObject({ publicUsd: 3, privateUsd: 400 })
})

test('dollars that were made private are still somebody’s money', () => {
  const split = splitPrivateHoldings([], undefined, 0, [{ symbol: 'cUSDC', amount: 10, usd: 10 }])
  const portfolio = { rows: [], chainErrors: [], totalUsd: 0 } as unknown as Portfolio
  expect([split.privateUsd, homeFacts(portfolio, { ...split, ...READ }).holds]).toEqual([10, 'yes'])
})

const GIFT = holding('USDC', 5, null, { src: 'sui-coins' })

test.each([
  ['bitcoin alone', [holding('BTC', 1, 70)], {}, { holds: 'yes', total: 70 }],
  ['Monero alone', [holding('XMR', 1, 400)], {}, { holds: 'yes', total: 0 }],
  [
    'a coin without a price',
    [holding('BTC', 1, null)],
    {},
    { holds: 'yes', total: undefined, unpriced: ['BTC'] },
  ],
  ['a stranger’s token', [GIFT], {}, { holds: 'no', unpriced: [] }],
  ['a stale coin', [holding('BTC', 1, 70, { stale: true, staleSince: 5 })], {}, { total: 70, staleSince: 5 }],
  [
    'a coin that was gone when its chain last answered',
    [holding('BTC', 0, 0, { stale: true, staleSince: 5 })],
    {},
    { holds: 'no', total: 0, staleSince: 5 },
  ],
  ['a first read under way', [], { loading: true }, { holds: 'unknown', isComing: true, total: undefined }],
  [
    'a chain that never answered',
    [],
    { unread: ['Tron'] },
    { holds: 'unknown', isComing: false, total: undefined, missing: ['Tron'] },
  ],
  [
    'a private coin that nobody could read',
    [],
    { unreadPrivate: ['Monero'] },
    { holds: 'unknown', missing: [], silent: ['Monero'] },
  ],
])('home with %s', (_, holdings, more, facts) => {
  const nothing = { rows: [], totalUsd: 0, chainErrors: [] } as unknown as Portfolio
  const external = { ...splitPrivateHoldings(holdings, undefined, 0), ...READ, ...more }
  expect(homeFacts(nothing, external)).toMatchObject(facts)
})

test('a little of one coin doesn’t speak for the whole total’s change', () => {
  const small = { rows: [], totalUsd: 10, totalChange24h: 50, totalChange7d: 80, chainErrors: [] }
  const split = splitPrivateHoldings([holding('BTC', 1, 90, { change24h: -10 })], undefined, 0)
  const { changes } = homeFacts(small as unknown as Portfolio, { ...split, ...READ })
  expect(changes).toMatchObject({ '24h': -4, '7d': null })
})
