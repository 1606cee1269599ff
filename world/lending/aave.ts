/*
 * Places an Aave pool at fixed pool and oracle addresses and fills four reserves with other
 * people's deposits and loans, one after the other.
 */
import type { Ground } from '#world/ground.ts'
import { onMonad } from './onMonad.ts'
import { placeAave } from './placeAave.ts'
import { monadToken } from './priceBoard.ts'

/** What other people have supplied, and how many percent of it they have borrowed. */
const RESERVES = [
  ['USDC', 4_000_000, 62n],
  ['WMON', 50_000_000, 45n],
  ['WETH', 900, 26n],
  ['AUSD', 1_500_000, 55n],
] as const

export const setUp = (ground: Ground) =>
  onMonad(ground, async (engine) => {
    const aave = await placeAave(engine, {
      name: 'Aave',
      pool: '0x69a5F9AD4f96ebf0a0C792dD42a01cC5C0102fef',
      oracle: '0x0c02b2c2038066C10Eab8fe1D5Cdb73d5a78A1Bf',
    })
    // For WETH, 26 percent of 900 makes a loan of 234.
    for (const [symbol, supplied, lent] of RESERVES) await aave.addReserve(monadToken(symbol), supplied, lent)
    return aave
  })
