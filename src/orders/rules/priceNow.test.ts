import { expect, onTestFinished, test, vi } from 'vitest'

import { STOCK_TOKENS } from '#portfolio/stocks/core/stockTokens.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld } from '#world/world.ts'

import type { OrderSubject } from './core/orderRule.ts'
import { priceNow } from './priceNow.ts'

test('a rule starts from the price of now, unless that is far from the one on the screen', async () => {
  const world = await createWorld()
  onTestFinished(() => world.close())
  vi.stubGlobal('fetch', world.fetch)
  world.price('MON', 0.03)
  const token = tokenAddress('monad', 'WMON')
  const subject: OrderSubject = { venue: 'spot', chainId: 'monad', token, symbol: 'WMON', decimals: 18 }
  const unlisted = { ...subject, token: `0x${'7'.repeat(40)}` }
  expect(
    await Promise.all([
      priceNow(subject, 0.04),
      priceNow(subject),
      priceNow(subject, 4),
      priceNow(unlisted, 4),
    ]),
  ).toEqual([expect.closeTo(0.03, 6), expect.closeTo(0.03, 6), 4, 4])
  world.fault('dexscreener', { silent: true, times: Infinity })
  world.fault('geckoterminal', { delayMs: 50 })
  expect(await priceNow(subject, 0.04)).toBeCloseTo(0.03, 6)
})

test('also a coin on its launchpad and a stock on an order book have one, which no market lists', async () => {
  const world = await createWorld({ with: ['nadFun', 'kuru'] })
  onTestFinished(() => world.close())
  vi.stubGlobal('fetch', world.fetch)
  const { GLOW } = world.feature('nadFun').tokens
  const stock = STOCK_TOKENS.find(({ chainId, symbol }) => chainId === 'monad' && symbol === 'TSLAx')
  // Nobody waits long for a price, and the world takes a moment to begin.
  for (const token of [GLOW, stock?.address ?? ''])
    await expect
      .poll(() => priceNow({ venue: 'spot', chainId: 'monad', token, symbol: '', decimals: 18 }))
      .toBeGreaterThan(0)
})
