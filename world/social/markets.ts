/*
 * Places the contracts for editions, the market and its quoter on the chain, on top of the
 * inscriptions and the Uniswap V2 pool. The features it builds on are set up first, and what the
 * feed of calls returns is passed on. `emptyPool` lets a test take the pool's liquidity away while
 * the chain runs.
 */
import { type Address, parseAbi, toHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { contractAt, place } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as uniswapV2 } from '#world/uniswapV2/setUp.ts'
import { setUp as callsSetUp } from './calls.ts'
import { INSCRIPTIONS, setUp as social } from './setUp.ts'

export const EDITIONS: Address = '0x7a656c7661722d736f6369616c00000000000002'
export const GLISK_MARKET: Address = '0x7a656c7661722d736f6369616c00000000000003'
const QUOTER: Address = '0x7a656c7661722d736f6369616c00000000000005'
const PAIRS = parseAbi(['function getPair(address, address) view returns (address)'])
/**
 * In a Uniswap V2 pair this slot packs both reserves and the time of their last update into one
 * word.
 */
const RESERVES_SLOT = toHex(8, { size: 32 })

/** Copies of posts at a fixed price, copies on a curve in ZELVAR over its real pool, and the prices of picked tokens. */
export async function setUp(ground: Ground) {
  await ground.use(social)
  const calls = await ground.use(callsSetUp)
  const venue = (await ground.use(uniswapV2)).on('monad')
  const zelvar = tokenAddress('monad', 'ZELVAR')
  if (!venue) throw new Error('The market needs a ZELVAR pool on Monad.')
  ground.onEvm('monad', async (engine) => {
    // The editions are told the market's address before anything is placed there, and the market
    // is told theirs. That works because both addresses are fixed constants.
    await place(engine, EDITIONS, contract('social/Editions'), [INSCRIPTIONS, GLISK_MARKET])
    const known = [INSCRIPTIONS, EDITIONS, zelvar, venue.router]
    await place(engine, GLISK_MARKET, contract('social/GliskMarket'), known)
    await place(engine, QUOTER, contract('social/GliskQuoter'), [venue.router])
  })
  return {
    ...calls,
    /** From now on nobody can change ZELVAR into MON, or back. */
    emptyPool: async () => {
      const engine = await ground.evm('monad').engine()
      const pair = await contractAt(engine, venue.factory, PAIRS).read<Address>('getPair', [
        venue.wrapped,
        zelvar,
      ])
      // One write clears both reserves. The pair's token balances stay as they are, but swaps are
      // reckoned from the reserves.
      await engine.ask('anvil_setStorageAt', [pair, RESERVES_SLOT, toHex(0, { size: 32 })])
    },
  }
}
