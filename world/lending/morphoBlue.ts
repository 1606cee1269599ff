/*
 * Places Morpho Blue with one interest rate model and hands out `addMarket`, which creates a
 * market and fills it with the faucet's loan tokens. Markets share the rate model and the price
 * board, but each pair of tokens has an oracle address of its own.
 */
import { parseUnits } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { onMonad } from './onMonad.ts'
import { type LentToken, PRICE_BOARD } from './priceBoard.ts'

interface Market {
  loan: LentToken
  collateral: LentToken
  /** The share of the collateral's worth at which a loan is liquidated: "0.86". */
  lltv: string
  /** Whole loan tokens that other people supply. */
  supplied: number
}

/** The published Morpho Blue, without markets until a feature adds them. */
export const setUp = (ground: Ground) =>
  onMonad(ground, async (engine) => {
    const address = '0xD5D960E8C380B724a48AC59E2DfF1b2CB4a1eAee'
    const morpho = await place(engine, address, contract('lending/MorphoBlue'), [FAUCET])
    const { address: irm } = await place(engine, addressFor('MorphoRates'), contract('lending/MorphoRates'))
    await morpho.write('enableIrm', [irm])

    const addMarket = async ({ loan, collateral, supplied, ...terms }: Market) => {
      // "0.86" becomes 860000000000000000.
      const lltv = parseUnits(terms.lltv, 18)
      // Morpho refuses to enable a level twice, so markets with the same level have to check
      // first. `createMarket` in turn needs both level and rate model enabled.
      if (!(await morpho.read<boolean>('isLltvEnabled', [lltv]))) await morpho.write('enableLltv', [lltv])
      const oracle = addressFor(`${collateral.symbol} in ${loan.symbol}`)
      await place(engine, oracle, contract('lending/MorphoOracle'), [
        PRICE_BOARD,
        collateral.address,
        loan.address,
      ])
      const params = { loanToken: loan.address, collateralToken: collateral.address, oracle, irm, lltv }
      await morpho.write('createMarket', [params])
      const cash = parseUnits(String(supplied), loan.decimals)
      await engine.write('Token', loan.address, 'mint', [FAUCET, cash])
      await engine.write('Token', loan.address, 'approve', [address, cash])
      // Morpho wants either an amount or shares, with the other zero. `supplied` must therefore be
      // above zero.
      await morpho.write('supply', [params, cash, 0n, FAUCET, '0x'])
      return params
    }
    return { morpho, addMarket }
  })
