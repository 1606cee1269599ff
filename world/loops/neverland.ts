/*
 * Prepares the chain during set-up and composes the listings anew for each request. Set-up defines
 * the efficiency mode, adds the staked tokens as reserves, puts them and WMON into the mode, funds
 * WMON and places the router and the pool. A request then reads the reserves' token addresses and
 * the current staking rates from the chain, so the listed price follows the contracts, while the
 * other rates and amounts are fixed.
 */
import { type Address, parseEther, toHex, zeroAddress } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as neverland } from '#world/lending/neverland.ts'
import { onMonad } from '#world/lending/onMonad.ts'
import { monadToken } from '#world/lending/priceBoard.ts'
import { setUp as staking } from '#world/staking/setUp.ts'
import { type Listing, loopDocuments, stakingRate } from './documents.ts'

const ROUTER = '0xF2909c9953CE5d41A601f1a9d14454301D284Ff4'
const CURVE_POOL = '0x74d80eE400D3026FDd2520265cC98300710b25D4'
const E_MODE = 1

const WMON = monadToken('WMON')
/**
 * Spread into the listings as they are, so the keys have to be named as in `Listing`.
 */
const STAKED = [
  { collateral: monadToken('shMON'), yieldApr: 0.09, incentiveApr: 0.012, redeemDelayHours: 24 },
  { collateral: monadToken('gMON'), yieldApr: 0.07, incentiveApr: 0.02, redeemDelayHours: 10 },
]

interface Reserve {
  aTokenAddress: Address
  variableDebtTokenAddress: Address
}

/** shMON and gMON against WMON on Neverland, in one efficiency mode, and the Curve pool that trades them. */
export async function setUp(ground: Ground) {
  await ground.use(staking)
  const market = await ground.use(neverland)
  const curve = await onMonad(ground, async (engine) => {
    const { configurator, addReserve } = market()
    // The category comes before its members, which are assigned below. 9,300 and 9,500 are the
    // listing's 0.93 and 0.95 in basis points.
    await configurator.write('setEModeCategory', [E_MODE, 9_300, 9_500, 10_100, zeroAddress, 'MON'])
    // WMON isn't added here though it joins the mode below, so it has to be a reserve already.
    for (const { collateral } of STAKED) await addReserve(collateral)
    for (const { address } of [WMON, ...STAKED.map(({ collateral }) => collateral)])
      await configurator.write('setAssetEModeCategory', [address, E_MODE])
    // The pool's WMON was minted, not wrapped, and the router unwraps it.
    await engine.ask('anvil_setBalance', [WMON.address, toHex(parseEther('1000000000'))])
    await place(engine, ROUTER, contract('loops/NeverlandLoopRouter'))
    // Position is the coin's index: the zero address fills place 2 and keeps gMON at 3.
    const coins = [WMON.address, monadToken('shMON').address, zeroAddress, monadToken('gMON').address]
    return place(engine, CURVE_POOL, contract('loops/CurvePool'), [coins])
  })

  const documents = await ground.use(loopDocuments)
  documents.list((engine) => {
    const { pool } = market()
    const reserve = (asset: Address) => pool.read<Reserve>('getReserveData', [asset])
    return Promise.all(
      STAKED.map(async (staked): Promise<Listing> => {
        const { symbol, address } = staked.collateral
        // `aToken` belongs to the collateral's reserve and `variableDebtToken` to WMON's, hence
        // two reads of `getReserveData`.
        const params = {
          pool: pool.address,
          aToken: (await reserve(address)).aTokenAddress,
          variableDebtToken: (await reserve(WMON.address)).variableDebtTokenAddress,
          collateral: address,
          debt: WMON.address,
          eModeCategory: E_MODE,
        }
        return {
          ...staked,
          id: `neverland:${symbol}`,
          protocol: 'Neverland',
          family: 'lst-mon',
          oracle: 'exchange-rate',
          debt: WMON,
          ltv: 0.93,
          lltv: 0.95,
          price: await stakingRate(engine, address),
          borrowApr: 0.05,
          supplied: 50_000_000,
          borrowed: 25_000_000,
          exec: { adapter: 'neverland', params, setup: ['emode', 'delegation'] },
        }
      }),
    )
  })
  return { curve }
}
