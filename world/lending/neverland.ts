import type { Ground } from '#world/ground.ts'
import { onMonad } from './onMonad.ts'
import { placeAave } from './placeAave.ts'
import { monadToken } from './priceBoard.ts'

/** A second Aave v3 that lends WMON. Whoever places a staking token adds it as a reserve. */
export const setUp = (ground: Ground) =>
  onMonad(ground, async (engine) => {
    const neverland = await placeAave(engine, {
      name: 'Neverland',
      pool: '0x80F00661b13CC5F6ccd3885bE7b4C9c67545D585',
    })
    await neverland.addReserve(monadToken('WMON'), 50_000_000)
    return neverland
  })
