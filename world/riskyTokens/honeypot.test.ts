import { maxUint256, parseEther, type Address } from 'viem'
import { assert, expect, onTestFinished, test } from 'vitest'

import { artifact, contractAt } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import { createWorld } from '#world/world.ts'

test('the honeypot is bought like any token, and neither quoted nor taken back', async () => {
  const world = await createWorld({ with: ['uniswapV2', 'riskyTokens'] })
  onTestFinished(world.close)
  const { on, quote } = world.feature('uniswapV2')
  const venue = on('monad')
  assert(venue)
  const honey = TOKENS['monad']?.find(({ honeypot }) => honeypot)?.address as Address
  const engine = await world.evm('monad')
  const router = contractAt(
    engine,
    venue.router,
    artifact('@uniswap/v2-periphery/build/UniswapV2Router02.json').abi,
  )

  const buy = await quote('monad', venue.wrapped, honey, parseEther('100'))
  assert(buy)
  await router.write(
    'swapExactETHForTokens',
    [buy.amountOut, buy.path, FAUCET, maxUint256],
    parseEther('100'),
  )
  expect(await quote('monad', honey, venue.wrapped, buy.amountOut)).toBeUndefined()
  await engine.write('Token', honey, 'approve', [venue.router, buy.amountOut])
  const sale = [buy.amountOut, 0n, [honey, venue.wrapped], FAUCET, maxUint256]
  await expect(router.read('swapExactTokensForETH', sale)).rejects.toThrow('TRANSFER_FROM_FAILED')
})
