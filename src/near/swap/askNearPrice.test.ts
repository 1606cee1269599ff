import { expect, test, vi } from 'vitest'

import { getNearIntentsCatalog } from '#chains/near/nearTokenDiscovery.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { valueGap } from '#swap/core/reviewQuote.ts'

import { askNearPrice } from './askNearPrice.ts'
import { nearSwapTokens } from './core/nearSwapTokens.ts'
import { planNearSwap } from './planNearSwap.ts'

test.each([
  ['stNEAR', 10n, 'ok'],
  ['stNEAR', 900_000n, 'alert'],
  ['USDT', 900_000n, 'alert'],
])('%s that isn’t held, for %s NEAR: %s', async (symbol, whole, tone) => {
  const { world, account } = await phraseWallet({ with: ['intents', 'nearDefi'] })
  vi.stubGlobal('fetch', world.fetch)
  const catalogue = await getNearIntentsCatalog()
  const { all } = nearSwapTokens([], catalogue)
  const [from, to] = ['NEAR', symbol].map((wanted) => all.find((one) => one.symbol === wanted))
  if (!from || !to) throw new Error('The world lacks a token.')
  const wish = { from, to, amountRaw: whole * 10n ** 24n, slippageBps: 100 }
  const plan = await planNearSwap(account.nearAddress, wish)
  const [payPrice = 0, outPrice = 0] = await Promise.all(
    [from, to].map(({ id }) => askNearPrice(id, catalogue)),
  )
  const got = displayNumber(plan?.quote?.outRaw ?? 0n, to.decimals)
  expect(valueGap(Number(whole) * payPrice, got * outPrice).tone).toBe(tone)
})
