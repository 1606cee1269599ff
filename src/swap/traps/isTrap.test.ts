import 'fake-indexeddb/auto'

import { afterAll, beforeAll, expect, test } from 'vitest'

import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { quoteClassified } from '#swap/routing/routingFacade.ts'
import { fetchFrom } from '#swap/testing/inWorld.ts'
import { OWNER } from '#swap/testing/trades.ts'
import { contractAt, artifact } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld, type World } from '#world/world.ts'

import { isTrap } from './isTrap.ts'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['uniswapV2', 'routes', 'riskyTokens', 'nadFun'] })
  fetchFrom(world)
})
afterAll(() => world.close())

function rowOf(address: string, usd = 10_000): PortfolioRow {
  const token = { chainId: 'monad', address, symbol: 'SENT', decimals: 18 }
  const raw = 10n ** 24n
  return { chainId: 'monad', token, raw, ui: displayNumber(raw, 18), usd } as PortfolioRow
}
const ask = (address: string, usd?: number) => isTrap(rowOf(address, usd), OWNER.evmAddress)

async function poolShare(): Promise<string> {
  const factory = world.feature('uniswapV2').on('monad')?.factory ?? '0x'
  const { abi } = artifact('@uniswap/v2-core/build/UniswapV2Factory.json')
  const sides = ['WMON', 'USDC'].map((symbol) => tokenAddress('monad', symbol))
  return contractAt(await world.evm('monad'), factory, abi).read('getPair', sides)
}

test('only what is sold and not bought back is a trap', async () => {
  const { GLOW, COMET } = world.feature('nadFun').tokens
  expect(await ask(tokenAddress('monad', 'HONEY'))).toBe('yes')
  expect(await ask(COMET)).toBe('no')
  expect(await ask(GLOW)).toBe('no')
  expect(await ask(await poolShare())).toBe('no')
  // Ten million dollars in a pool of two thousand.
  const RUG = tokenAddress('monad', 'RUG')
  expect(await ask(RUG, 10_000_000)).toBe('no')
  await world.feature('riskyTokens').stopSales('RUG')
  expect(await ask(RUG)).toBe('yes')
})

test('what a provider only sells, such as a deposit that it makes, is no trap while it can be moved', async () => {
  const { COMET } = world.feature('nadFun').tokens
  await world.fund('monad', OWNER.evmAddress, '10', 'COMET')
  const answer = await isTrap(rowOf(COMET), OWNER.evmAddress, async (request) =>
    request.fromToken === COMET ? { status: 'no-route' } : quoteClassified(request),
  )
  expect(answer).toBe('no')
})

test('who is silent has said nothing', async () => {
  const HONEY = rowOf(tokenAddress('monad', 'HONEY'))
  for (const silentAt of [1, 2, 3]) {
    let asked = 0
    const answer = await isTrap(HONEY, OWNER.evmAddress, async (request) =>
      ++asked === silentAt ? { status: 'unavailable', providers: ['lifi'] } : quoteClassified(request),
    )
    expect(answer).toBe('unknown')
  }
})
