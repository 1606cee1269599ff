import { afterAll, beforeAll, expect, test } from 'vitest'

import { monadTokens } from '#config/deployment/monadTokens.ts'
import { stakedTokens } from '#config/deployment/yields.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld, type World } from '#world/world.ts'

import { carefulPrice } from './carefulPrice.ts'

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  world.price('ETH', 3000)
  world.price('MON', 0.05)
  world.price('GLOW', 0.0004)
})
afterAll(() => world.close())

const MON = ['monad', 'native'] as const
const WST_ETH = ['arbitrum', stakedTokens.wstETH] as const
const GLOW = ['monad', tokenAddress('monad', 'GLOW')] as const

/** What these services say is a tenth, or ten times as much. */
const lying =
  (services: RegExp, factor: '0.1' | '10'): Fetch =>
  async (url, init) => {
    const answer = await world.fetch(url, init)
    if (!services.test(url as string) || !answer.ok) return answer
    const told = await answer.text()
    const lie = (_: string, name: string, mark: string, price: string) =>
      `"${name}":${mark}${Number(price) * Number(factor)}${mark}`
    return new Response(
      told.replaceAll(/"(priceUsd|priceNative|current_price|base_token_price_usd)":("?)([\d.e-]+)\2/gi, lie),
    )
  }
const without =
  (services: RegExp): Fetch =>
  async (url, init) =>
    services.test(url as string) ? new Response('', { status: 429 }) : world.fetch(url, init)

test.each([
  ['a coin', MON, /nobody/, 0.05],
  ['a token', WST_ETH, /nobody/, 3000],
  ['a token on its launchpad’s curve', GLOW, /nobody/, 0.0004],
  ['a dollar of which nobody speaks', ['monad', monadTokens.USDC] as const, /./, 1],
  ['a coin while pools are silent', MON, /dexscreener/, 0.05],
  ['a token while one market is silent', WST_ETH, /dexscreener/, 3000],
  ['a token while all are', WST_ETH, /dexscreener|geckoterminal/, null],
  ['a token that nobody knows', ['monad', `0x${'7'.repeat(40)}`] as const, /nobody/, null],
])('%s has a price to rely on', async (_, [chainId, address], silent, expected) => {
  const price = await carefulPrice(chainId, address, without(silent))
  expect(price && (price / (expected ?? 1)).toFixed(2)).toBe(expected && '1.00')
})

test('who makes a coin cheaper changes nothing, and who makes it dearer is believed', async () => {
  const price = await carefulPrice(...WST_ETH, lying(/dexscreener/, '0.1'))
  expect((price ?? 0) / 3000).toBeCloseTo(1, 2)
  expect(((await carefulPrice(...WST_ETH, lying(/geckoterminal/, '10'))) ?? 0) / 30_000).toBeCloseTo(1, 2)
})
