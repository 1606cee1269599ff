import { DAY } from '#world/clock.ts'
import type { Ground } from '#world/ground.ts'
import { jupiterData } from '#world/market/jupiterData.ts'
import { seedPools } from '#world/uniswapV2/seedPools.ts'
import { setUp as uniswapV2 } from '#world/uniswapV2/setUp.ts'

/**
 * The feeds list some stocks on Solana, Monad and Robinhood Chain in every world. This gives Monad's their pools, and
 * Solana's AAPLx its dividends: one token stands for 1.05 shares, and for 1.06 from tomorrow.
 */
export async function setUp(ground: Ground): Promise<void> {
  const { onEvm, service, market } = ground
  await ground.use(uniswapV2)
  onEvm('monad', (engine) =>
    seedPools(engine, 'monad', market, [
      ['USDC', 'NVDAx', 500_000],
      ['USDC', 'SPYx', 1_000_000],
    ]),
  )
  const newMultiplierEffectiveAt = new Date(market.now() + DAY).toISOString()
  const scaling = { AAPLx: { multiplier: 1.05, newMultiplier: 1.06, newMultiplierEffectiveAt } }
  service('jupiter-data', jupiterData(market, scaling))
}
