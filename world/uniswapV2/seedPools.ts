import { parseUnits } from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import { addressFor } from '#world/evm/place.ts'
import { tokenOn } from '#world/evm/tokens.ts'
import type { Market } from '#world/market/table.ts'
import { VENUES, type Venue } from './pools.ts'

/** More pools for a feature that uses `uniswapV2`. They open at the market's price; after that only trades move them. */
export async function seedPools(engine: Engine, network: string, market: Market, pools: Venue['pools']) {
  const side = (symbol: string, usd: number) => {
    const token = tokenOn(network, symbol)
    return { ...token, amount: parseUnits((usd / (market.usd(symbol) ?? NaN)).toFixed(6), token.decimals) }
  }
  const seeds = pools.map(([one, other, usd]) => {
    const [a, b] = [side(one, usd), side(other, usd)]
    return [a.address, b.address, a.amount, b.amount]
  })
  await engine.write('PoolSeeder', addressFor('PoolSeeder'), 'seed', [VENUES[network]?.factory, seeds])
}
