import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { LAUNCHPAD } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { tokenImages } from '#world/images/tokenImages.ts'
import { avnu } from './avnu.ts'
import { coinGecko } from './coingecko.ts'
import { dexScreener } from './dexscreener.ts'
import { geckoTerminal } from './geckoterminal.ts'
import { nadFun } from './nadfun.ts'
import { marketPools } from './pools.ts'
import { pumpFun } from './pumpfun.ts'

/** Price feeds, all from one table, and the pictures of coins. */
export function setUp({ service, market, onEvm }: Ground): void {
  service('avnu', avnu(market))
  service('coingecko', coinGecko(market))
  service('dexscreener', dexScreener(market))
  service('geckoterminal', geckoTerminal(market))
  service('images', tokenImages)
  service('nadfun', nadFun(market))
  service('pools', marketPools(market))
  service('pumpfun', pumpFun(market))
  onEvm('monad', (engine) => place(engine, LAUNCHPAD, contract('Launchpad')))
}
