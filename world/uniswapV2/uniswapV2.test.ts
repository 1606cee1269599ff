import { maxUint256, parseEther } from 'viem'
import { assert, expect, onTestFinished, test } from 'vitest'

import { addressFor, artifact, contractAt } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld } from '#world/world.ts'

const { abi } = artifact('@uniswap/v2-periphery/build/UniswapV2Router02.json')
const FRIEND = addressFor('friend')

test.each([
  ['monad', 'MON', 0.05],
  ['ethereum', 'ETH', 2_000],
  ['base', 'ETH', 4_000],
])("on %s a swap pays the market's price, also after that has moved", async (network, coin, usd) => {
  const world = await createWorld({ with: ['uniswapV2'] })
  onTestFinished(world.close)
  const { on, quote } = world.feature('uniswapV2')
  const venue = on(network)
  assert(venue)
  const { router, wrapped } = venue
  const usdc = tokenAddress(network, 'USDC')
  const dollarsForOne = async () =>
    Number((await quote(network, wrapped, usdc, parseEther('1')))?.amountOut) / 1e6
  world.price('USDC', 1)
  world.price(coin, usd)
  expect((await dollarsForOne()) / usd).toBeCloseTo(0.997, 2)
  world.price(coin, usd / 2)
  const quoted = await dollarsForOne()
  expect(quoted / (usd / 2)).toBeCloseTo(0.997, 2)

  const engine = await world.evm(network)
  const swaps = contractAt(engine, router, abi)
  await swaps.write('swapExactETHForTokens', [0n, [wrapped, usdc], FAUCET, maxUint256], parseEther('1'))
  const got = await engine.read<bigint>('Token', usdc, 'balanceOf', [FAUCET])
  expect(Number(got) / 1e6).toBe(quoted)

  await engine.write('Token', usdc, 'approve', [router, got])
  await swaps.write('swapExactTokensForETH', [got, 0n, [usdc, wrapped], FRIEND, maxUint256])
  expect(Number(await engine.ask('eth_getBalance', [FRIEND, 'latest'])) / 1e18).toBeCloseTo(0.994, 3)
})
