/*
 * Builds two lending markets when Monad starts, each with two interest-bearing tokens, and
 * registers them with one reader. The reader is what callers get back, and it leads to the markets
 * and their tokens.
 */
import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { onMonad } from './onMonad.ts'
import { placeShares } from './placeShares.ts'
import { monadToken, PRICE_BOARD } from './priceBoard.ts'

const READER = '0xeD12668728c95DDa3411f29d5347356E6da222dA'

/** Each market's assets, with the yearly rate and what other people have deposited. */
const MARKETS = [
  [
    ['WMON', '0.11', 12_000_000],
    ['AUSD', '0.072', 600_000],
  ],
  [
    ['WETH', '0', 700],
    ['USDC', '0.058', 1_800_000],
  ],
] as const

export const setUp = (ground: Ground) =>
  onMonad(ground, async (engine) => {
    const reader = await place(engine, READER, contract('lending/CurvanceReader'))
    // The position in the list goes into the address label, so reordering the markets swaps their
    // addresses.
    for (const [at, assets] of MARKETS.entries()) {
      const market = await place(engine, addressFor(`Curvance ${at}`), contract('lending/CurvanceMarket'))
      for (const [asset, rate, supplied] of assets) {
        const symbol = `c${asset}`
        const token = { address: addressFor(symbol), symbol, asset: monadToken(asset), rate, supplied }
        await placeShares(engine, 'CurvanceToken', token, [market.address, PRICE_BOARD])
        // Each token is constructed with its market's address, so the market has to be placed
        // first and learns of the token afterwards.
        await market.write('list', [token.address])
      }
      await reader.write('list', [market.address])
    }
    return reader
  })
