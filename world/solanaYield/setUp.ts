import type { Address } from '@solana/kit'

import type { Ground } from '#world/ground.ts'

import { addKamino, KAMINO_MARKET, KAMINO_USDC } from './kamino.ts'
import { addMarginfi } from './marginfi.ts'
import { addPerpsPool, openPerpsPosition } from './perps.ts'
import { addStakePool } from './stakePool.ts'

/** Jito's stake pool, Kamino and marginfi as models with SOL and USDC, and the accounts of Jupiter Perps. */
export function setUp(ground: Ground): void {
  ground.onSolana(async (solana) => {
    await addStakePool(solana)
    await addKamino(solana, ground.market)
    await addMarginfi(solana)
    addPerpsPool(solana)
  })
  ground.service('jito', ({ path }) =>
    path === '/api/v1/stake_pool_stats'
      ? Response.json({ apy: [{ data: 0.0702 }, { data: 0.0714 }] })
      : undefined,
  )
  // SOL has no row, so its rate comes from the reserve's curve.
  ground.service('kamino', ({ path }) =>
    path === `/kamino-market/${KAMINO_MARKET}/reserves/metrics`
      ? Response.json([{ reserve: KAMINO_USDC, supplyApy: '0.0461', totalSupplyUsd: '1100000' }])
      : undefined,
  )
  ground.gift({
    form: /^[1-9A-HJ-NP-Za-km-z]{43,44}$/,
    title: 'A SOL long on Jupiter Perps',
    give: async (owner) =>
      openPerpsPosition(await ground.solana(), owner as Address, ground.market.usd('SOL') ?? 0),
  })
}
