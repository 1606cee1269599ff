import type { Engine } from '#world/evm/engine.ts'
import type { Ground } from '#world/ground.ts'
import { priceBoard } from './priceBoard.ts'

/** Places a lending market after the price board. The function gives it to later `onEvm` jobs, and to tests once Monad runs. */
export async function onMonad<Market>(
  ground: Ground,
  placeMarket: (engine: Engine) => Promise<Market>,
): Promise<() => Market> {
  await ground.use(priceBoard)
  let market: Market | undefined
  ground.onEvm('monad', async (engine) => (market = await placeMarket(engine)))
  return () => {
    if (!market) throw new Error('Monad has not started yet')
    return market
  }
}
