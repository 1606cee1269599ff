/*
 * Builds one loop market on the local Monad chain and lists it for the loop documents. The
 * collateral vault's price goes on the board, then two vaults are added, the debt vault accepts
 * the other as collateral, and the router is placed. The listing repeats the on-chain terms by
 * hand, so the two have to change together.
 */
import { parseEther } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as euler } from '#world/lending/euler.ts'
import { setUp as morphoBlue } from '#world/lending/morphoBlue.ts'
import { onMonad } from '#world/lending/onMonad.ts'
import { monadToken, priceBoard } from '#world/lending/priceBoard.ts'
import { loopDocuments } from './documents.ts'
import { kyberswap } from './kyberswap.ts'

const ROUTER = '0x94358780c7d4107273d4C66514CC61f087537Bb1'
const EVC = '0x7a9324E8f270413fa2E458f5831226d99C7477CD'
/**
 * Whole tokens, for both vaults; the listing reports two thirds of it, 20,000,000, as borrowed.
 */
const SUPPLIED = 30_000_000

/** One loop on Euler: aprMON against WMON, bought and sold through Kyberswap. */
export async function setUp(ground: Ground) {
  const [collateral, debt] = [monadToken('aprMON'), monadToken('WMON')]
  // The same two addresses serve the vaults, the listing's id and `exec.params`.
  const [collateralVault, debtVault] = [addressFor('eaprMON-1'), addressFor('eWMON-7')]
  const board = await ground.use(priceBoard)
  // A function, not a number: the share's price is looked up anew at each call and equals
  // aprMON's.
  board.list(collateralVault, () => ground.market.usd(collateral.symbol))
  const vaults = await ground.use(euler)
  const blue = await ground.use(morphoBlue)
  const kyber = await ground.use(kyberswap)

  const router = await onMonad(ground, async (engine) => {
    const { addVault } = vaults()
    const supplied = SUPPLIED
    await addVault({ address: collateralVault, symbol: 'eaprMON-1', asset: collateral, rate: '0', supplied })
    const lender = await addVault({
      address: debtVault,
      symbol: 'eWMON-7',
      asset: debt,
      rate: '0.045',
      supplied,
    })
    // Basis points, set on the debt vault: 8,800 and 9,100 are the 0.88 and 0.91 of the listing
    // below, just as the vault's '0.045' is its `borrowApr`.
    await lender.write('setLTV', [collateralVault, 8_800, 9_100])
    // What the router's flash loans draw on.
    await engine.write('Token', debt.address, 'mint', [blue().morpho.address, parseEther('5000000')])
    return place(engine, ROUTER, contract('loops/EulerLoopRouter'))
  })
  const documents = await ground.use(loopDocuments)
  documents.list(() => [
    {
      id: `euler:${debtVault}:${collateralVault}`,
      protocol: 'Euler',
      family: 'lst-mon',
      oracle: 'market',
      collateral,
      debt,
      ltv: 0.88,
      lltv: 0.91,
      price: 1,
      yieldApr: 0.085,
      borrowApr: 0.045,
      supplied: SUPPLIED,
      borrowed: (SUPPLIED * 2) / 3,
      redeemDelayHours: 18,
      exec: {
        adapter: 'euler',
        params: { evc: EVC, collateralVault, debtVault },
        setup: ['approve', 'operator'],
      },
      notes: ['The deposit is taken in WMON.'],
    },
  ])
  return { router, kyber }
}
