import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as uniswapV2 } from '#world/uniswapV2/setUp.ts'
import { INSCRIPTIONS, setUp as social } from './setUp.ts'

export const EDITIONS: Address = '0x7a656c7661722d736f6369616c00000000000002'
export const GLISK_MARKET: Address = '0x7a656c7661722d736f6369616c00000000000003'
const QUOTER: Address = '0x7a656c7661722d736f6369616c00000000000005'

/** What can be bought of a post: copies at a fixed price, and copies on a curve in ZELVAR over its real pool. */
export async function setUp(ground: Ground): Promise<void> {
  await ground.use(social)
  const router = (await ground.use(uniswapV2)).on('monad')?.router
  const zelvar = TOKENS['monad']?.find(({ symbol }) => symbol === 'ZELVAR')?.address
  ground.onEvm('monad', async (engine) => {
    await place(engine, EDITIONS, contract('social/Editions'), [INSCRIPTIONS, GLISK_MARKET])
    const known = [INSCRIPTIONS, EDITIONS, zelvar, router]
    await place(engine, GLISK_MARKET, contract('social/GliskMarket'), known)
    await place(engine, QUOTER, contract('social/GliskQuoter'), [router])
  })
}
