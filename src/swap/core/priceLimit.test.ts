import { expect, test } from 'vitest'

import { missedLimit, setPriceLimits } from './priceLimit.ts'

const WMON = { chainId: 'monad', token: '0xAa' }
const USDC = { chainId: 'monad', token: '0xbb' }

test.each([
  ['sells 100 for $5.10', true, 100, 5.1, undefined],
  ['sells 100 for $4.96, fees included', true, 100, 4.96, undefined],
  ['sells 100 for $3', true, 100, 3, 0.03],
  ['sells for what has no price', true, 100, null, undefined],
  ['buys 100 for $4.90', false, 100, 4.9, undefined],
  ['buys 100 for $6', false, 100, 6, 0.06],
])('a rule at $0.05 %s', (_, isSale, amount, usd, price) => {
  setPriceLimits([{ ...WMON, isSale, usd: 0.05 }])
  const [coin, money] = [
    { asset: { ...WMON, token: '0xaA' }, amount, usd: 1000 },
    { asset: USDC, amount: usd ?? 0, usd },
  ]
  const [pay, out] = isSale ? [coin, money] : [money, coin]
  expect(missedLimit(pay, out)?.price).toBe(price)
  // The other way round is another trade.
  expect(missedLimit(out, pay)).toBeUndefined()
})
