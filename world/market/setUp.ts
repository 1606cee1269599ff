/*
 * Registers the market services by name, handing one market to each that shows prices. A price set
 * on that market therefore reaches them together.
 */
import type { Ground } from '#world/ground.ts'
import { tokenImages } from '#world/images/tokenImages.ts'
import { avnu } from './avnu.ts'
import { coinGecko } from './coingecko.ts'
import { dexScreener } from './dexscreener.ts'
import { geckoTerminal } from './geckoterminal.ts'
import { jupiterData } from './jupiterData.ts'
import { nadFun } from './nadfun.ts'
import { marketPools } from './pools.ts'
import { pumpFun } from './pumpfun.ts'

/** Price feeds, all from one table, and the pictures of coins. */
export function setUp({ service, market }: Ground): void {
  service('avnu', avnu(market))
  service('coingecko', coinGecko(market))
  service('dexscreener', dexScreener(market))
  service('geckoterminal', geckoTerminal(market))
  service('images', tokenImages)
  // Without multipliers `scaledUiConfig` is undefined, and JSON leaves it out.
  service('jupiter-data', jupiterData(market))
  // No index is passed, so the tokens come from the table's curve tokens.
  service('nadfun', nadFun(market))
  service('pools', marketPools(market))
  service('pumpfun', pumpFun(market))
}
