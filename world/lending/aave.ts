import type { Ground } from '#world/ground.ts'
import { onMonad } from './onMonad.ts'
import { placeAave } from './placeAave.ts'
import { monadToken } from './priceBoard.ts'

const RESERVES = { USDC: 4_000_000, WMON: 50_000_000, WETH: 900, AUSD: 1_500_000 }

export const setUp = (ground: Ground) =>
  onMonad(ground, async (engine) => {
    const aave = await placeAave(engine, {
      name: 'Aave',
      pool: '0x69a5F9AD4f96ebf0a0C792dD42a01cC5C0102fef',
      oracle: '0x0c02b2c2038066C10Eab8fe1D5Cdb73d5a78A1Bf',
    })
    for (const [symbol, supplied] of Object.entries(RESERVES))
      await aave.addReserve(monadToken(symbol), supplied)
    return aave
  })
