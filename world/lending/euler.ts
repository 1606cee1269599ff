/*
 * Places the connector, the lens and the factory, then five vaults that share the connector and
 * the price board. A vault takes deposits from the start, and `setLTV` afterwards decides which
 * other vaults' shares it accepts as collateral. Later features can add vaults through the
 * returned `addVault`.
 */
import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { onMonad } from './onMonad.ts'
import { placeShares, type VaultPlace } from './placeShares.ts'
import { monadToken, PRICE_BOARD } from './priceBoard.ts'

const EVC = '0x7a9324E8f270413fa2E458f5831226d99C7477CD'
const FACTORY = '0xba4Dd672062dE8FeeDb665DD4410658864483f1E'
const LENS = '0x106b6ed8FddD96a5f6076AfAE897979c25F195BC'

/** Two of the markets that wallets list, and one that has to be pasted. */
export const setUp = (ground: Ground) =>
  onMonad(ground, async (engine) => {
    await place(engine, EVC, contract('lending/VaultConnector'))
    await place(engine, LENS, contract('lending/EulerLens'))
    const factory = await place(engine, FACTORY, contract('lending/EulerFactory'))

    /** `write('setLTV', [collateralVault, borrowBps, liquidationBps])` makes it a market. */
    const addVault = async (vault: VaultPlace) => {
      // The factory is given only the address, which is known before the vault has code there.
      await factory.write('enrol', [vault.address])
      return placeShares(engine, 'EulerVault', vault, [EVC, PRICE_BOARD])
    }
    // Without an address the vault gets one derived from its symbol, so symbols must differ.
    const add = (
      symbol: string,
      asset: string,
      rate: string,
      supplied: number,
      address: Address = addressFor(symbol),
    ) => addVault({ address, symbol, asset: monadToken(asset), rate, supplied })

    const usdcCollateral = await add(
      'eUSDC-4',
      'USDC',
      '0.05',
      900_000,
      '0x1E4D67c666c2Ccf27A0aF980fE6c8e0f05aC8949',
    )
    const wmonCollateral = await add('eWMON-2', 'WMON', '0', 9_000_000)
    const weth = await add('eWETH-3', 'WETH', '0.031', 1_200, '0x502e4a0B61dEBA3015Eb9E51116B832003B22c2C')
    const usdc = await add(
      'eUSDC-15',
      'USDC',
      '0.066',
      2_400_000,
      '0xa3B64e2674463c98CbD21807055D8C1E008b6e79',
    )
    const unlisted = await add('eAUSD-31', 'AUSD', '0.09', 45_000)
    // The call goes to the vault that lends and names the collateral, and it holds in that
    // direction only. In basis points, 8,000 allows loans up to 80 percent of the collateral's
    // worth, and liquidation starts at 85.
    await weth.write('setLTV', [usdcCollateral.address, 8_000, 8_500])
    await weth.write('setLTV', [wmonCollateral.address, 6_000, 7_000])
    await usdc.write('setLTV', [wmonCollateral.address, 6_500, 7_200])
    await unlisted.write('setLTV', [usdcCollateral.address, 9_000, 9_300])
    return { addVault, unlisted: unlisted.address }
  })
