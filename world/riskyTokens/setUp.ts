import { getAddress } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { tokenArguments } from '#world/evm/engine.ts'
import { place } from '#world/evm/place.ts'
import { TOKENS, tokenOn } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import { seedPools } from '#world/uniswapV2/seedPools.ts'
import { setUp as uniswapV2 } from '#world/uniswapV2/setUp.ts'

/**
 * Pools for Monad's bad tokens, which the feeds list in every world: HONEY can be bought and not sold, and RUG has
 * collapsed. The third, a copy of USDC with a Cyrillic letter, only has to be found. `stopSales('RUG')` makes another one
 * that can't be sold any more, whoever holds it.
 */
export async function setUp(ground: Ground): Promise<{ stopSales: (symbol: string) => Promise<void> }> {
  const { onEvm, evm, market } = ground
  const { unsellable } = await ground.use(uniswapV2)
  onEvm('monad', async (engine) => {
    for (const token of TOKENS['monad']?.filter(({ honeypot }) => honeypot) ?? [])
      await place(engine, token.address, contract('Honeypot'), tokenArguments(token))
    await seedPools(engine, 'monad', market, [
      ['WMON', 'HONEY', 40_000],
      ['WMON', 'RUG', 2_000],
    ])
  })
  return {
    stopSales: async (symbol) => {
      const token = tokenOn('monad', symbol)
      await place(await evm('monad').engine(), token.address, contract('Honeypot'), tokenArguments(token))
      unsellable.add(getAddress(token.address))
    },
  }
}
