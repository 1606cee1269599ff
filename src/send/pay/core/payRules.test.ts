import { parseEther } from 'viem'
import { expect, test } from 'vitest'

import { matchPayoutTarget, type PayoutTarget, payoutTargets, requestedTargets } from './payoutTargets.ts'
import { costText, paySummary } from './paySummary.ts'
import { cutAmount } from './payTokens.ts'

const targets = payoutTargets()

test('Monad comes first, in aUSD; a request offers only what it names', () => {
  expect(targets[0]).toMatchObject({ chainId: 'monad', asset: { symbol: 'aUSD' } })
  expect(requestedTargets({ Sol: 'sam', moon: 'x', base: '0xb' })).toMatchObject([
    { chainId: 'solana', payee: 'sam' },
    { chainId: 'base', payee: '0xb' },
  ])
})

test.each([
  ['Arb', 'arbitrum'],
  ['arbitrum one', 'arbitrum'],
  ['BASE', 'base'],
  ['constructor', undefined],
  ['', undefined],
])('"%s" names %s', (text, chainId) => expect(matchPayoutTarget(text, targets)?.chainId).toBe(chainId))

test.each([
  ['1.2345678', 1_234_567n],
  [' .5 ', 500_000n],
  ['0.0000009', 0n],
  ['1.2.3', 0n],
])('"%s" is %s units', (text, raw) => expect(cutAmount(text, 6)).toBe(raw))

test('what has no price is named in its own coin', () => {
  const base = matchPayoutTarget('base', targets) as PayoutTarget
  const quote = { outAmountRaw: 9_940_000n, etaSeconds: 1 }
  const summary = paySummary(10_000_000n, base, { quote, coinsRaw: parseEther('192'), coinPrice: null })
  expect(costText(summary)).toBe('$0.06 + 192 MON')
})

test.each([
  [9_940_000n, 0, '$0.06 (0.60%)'],
  [9_999_000n, 0, undefined],
  [10_200_000n, 0, undefined],
  // A bridge's fee in MON, which is no less gone.
  [9_990_000n, 192, '$5.77 (57.70%)'],
  [10_000_000n, 0.1, '<$0.01'],
])('10 aUSD for %s and %s MON', (outAmountRaw, coins, cost) => {
  const base = matchPayoutTarget('base', targets) as PayoutTarget
  const costs = {
    quote: { outAmountRaw, etaSeconds: 45 },
    coinsRaw: parseEther(String(coins)),
    coinPrice: 0.03,
  }
  const summary = paySummary(10_000_000n, base, costs)
  expect(costText(summary)).toBe(cost)
})
