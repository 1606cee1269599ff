import { afterEach, expect, onTestFinished, test, vi } from 'vitest'

import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld } from '#world/world.ts'

import { askOutPrice } from './askOutPrice.ts'

afterEach(() => void vi.unstubAllGlobals())

const addressOf = (wanted: string) =>
  tokensForChain('base').find(({ symbol }) => symbol === wanted)?.address ?? ''

test.each([
  ['dexscreener', addressOf('WETH')],
  ['coingecko', `0x${'4'.repeat(40)}`],
])('a coin has its price at once while %s is silent', async (silent, address) => {
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.includes(silent)) return new Promise(() => undefined)
    const [baseToken, quoteToken] = [{ address }, { address: addressOf('USDC') }]
    const pair = { chainId: 'base', baseToken, quoteToken, priceUsd: '5', priceNative: '5' }
    return Response.json([url.includes('dexscreener') ? pair : { id: 'ethereum', current_price: 5 }])
  })
  const startedAt = Date.now()
  expect(await askOutPrice({ chainId: 'base', address })).toBe(5)
  expect(Date.now() - startedAt).toBeLessThan(2000)
})

test.each([
  ['DexScreener is silent', ['dexscreener'], { silent: true }],
  ['every market is slow', ['dexscreener', 'geckoterminal', 'coingecko'], { delayMs: 2000 }],
])('a small coin has its price while %s', async (_, services, fault) => {
  const world = await createWorld({ real: [] })
  onTestFinished(() => world.close())
  vi.stubGlobal('fetch', world.fetch)
  world.price('COMET', 0.002)
  for (const service of services) world.fault(service, { ...fault, times: Infinity })
  const coin = { chainId: 'monad', address: tokenAddress('monad', 'COMET') }
  expect(await askOutPrice(coin)).toBeCloseTo(0.002, 6)
})

test('nobody is asked what a dollar is worth, and a coin that no market knows has no price', async () => {
  const fetch = vi.fn<() => Promise<Response>>(async () => Response.json([]))
  vi.stubGlobal('fetch', fetch)
  const address = addressOf('USDC')
  expect(await askOutPrice({ chainId: 'base', address })).toBe(1)
  expect(fetch).not.toHaveBeenCalled()
  expect(await askOutPrice({ chainId: 'base', address: `0x${'5'.repeat(40)}` })).toBeUndefined()
})
