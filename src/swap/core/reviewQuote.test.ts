import { expect, test } from 'vitest'

import { reviewQuote } from './reviewQuote.ts'

const trade = (outDollars: number, prices: { payPrice?: null; outPrice?: null } = {}) =>
  reviewQuote({
    payRaw: 50_000_000n,
    payDecimals: 6,
    payPrice: 2,
    outRaw: BigInt(outDollars * 1e9),
    outDecimals: 9,
    outPrice: 1,
    minRaw: 90n * 10n ** 9n,
    ...prices,
  })

test.each([
  [95, 5, 'alert'],
  [98.5, 1.5, 'attention'],
  [99.5, 0.5, 'ok'],
  [104, -4, 'ok'],
  [106, -6, 'attention'],
])('$100 that come back as $%d leave a gap of %d%: %s', (out, gap, tone) => {
  const review = trade(out)
  expect(review).toMatchObject({ payUsd: 100, outUsd: out, minUsd: 90, tone })
  expect(review.valueGapPct).toBeCloseTo(gap, 9)
})

test('without both prices there is no gap to judge', () => {
  expect(trade(50, { payPrice: null })).toMatchObject({ payUsd: null, valueGapPct: null, tone: 'ok' })
  expect(trade(50, { outPrice: null })).toMatchObject({ outUsd: null, minUsd: null, tone: 'ok' })
})
