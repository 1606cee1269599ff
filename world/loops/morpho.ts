/*
 * Opens lending markets on the local chain, borrows from each and lists them for the loop
 * documents. The entries in `markets` hold what differs; the loop adds the shared terms, sends the
 * transactions and collects the finished listings. Prices are put on the board beforehand. The
 * listings are made during the chain's set-up, so a request just hands out the stored ones through
 * `placed()`.
 */
import { encodeAbiParameters, keccak256, parseAbiParameters, parseUnits } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as morphoBlue } from '#world/lending/morphoBlue.ts'
import { onMonad } from '#world/lending/onMonad.ts'
import { placeShares } from '#world/lending/placeShares.ts'
import { monadToken, priceBoard } from '#world/lending/priceBoard.ts'
import { MARKETS as PENDLE_MARKETS } from '#world/pendle/markets.ts'
import { setUp as pendle } from '#world/pendle/setUp.ts'
import { type Listing, loopDocuments } from './documents.ts'
import { kyberswap } from './kyberswap.ts'

const ROUTER = '0x1110Ec8f19266B69e763C2cC87ff4eA383575339'
const LLTV = 0.915
const SUPPLIED = 5_000_000
/** Under the rate model here this is also the borrow rate. */
const UTILIZATION = 0.04

type Terms = Pick<Listing, 'family' | 'oracle' | 'collateral' | 'debt' | 'price' | 'yieldApr'>

/** Two loops on Morpho: a USDC vault's shares against USDC, and Pendle's PT-AUSD against AUSD. */
export async function setUp(ground: Ground) {
  // The loop below recognises this object by identity, so the market has to hold this very object,
  // not a copy.
  const vault = { symbol: 'yUSD', address: addressFor('yUSD'), decimals: 6 }
  const markets: Terms[] = [
    {
      family: 'stable',
      oracle: 'exchange-rate',
      collateral: vault,
      debt: monadToken('USDC'),
      price: 1,
      yieldApr: 0.08,
    },
    ...PENDLE_MARKETS.filter(({ symbol }) => symbol === 'AUSD').map(
      ({ symbol, pt, decimals, ptPrice, impliedApy }): Terms => ({
        family: 'pt',
        oracle: 'hybrid',
        collateral: { symbol: `PT-${symbol}`, address: pt, decimals },
        debt: monadToken(symbol),
        price: ptPrice,
        yieldApr: impliedApy,
      }),
    ),
  ]
  const board = await ground.use(priceBoard)
  // A collateral's dollar price is its price in debt tokens times the debt's dollar price: 0.97
  // with the debt at 1 USD gives 0.97. A debt token without a price makes it 0.
  for (const { collateral, debt, price } of markets)
    board.list(collateral.address, () => price * (ground.market.usd(debt.symbol) ?? 0))
  const blue = await ground.use(morphoBlue)
  const kyber = await ground.use(kyberswap)
  await ground.use(pendle)

  const placed = await onMonad(ground, async (engine) => {
    const { morpho, addMarket } = blue()
    const asset = monadToken('USDC')
    await placeShares(engine, 'YieldVault', { ...vault, asset, rate: '0.12', supplied: 90_000_000 })
    const listings: Listing[] = []
    for (const terms of markets) {
      const { collateral, debt: loan } = terms
      const params = await addMarket({ loan, collateral, lltv: String(LLTV), supplied: SUPPLIED })
      const borrowed = SUPPLIED * UTILIZATION
      // Twice the loan in tokens: 400,000 pledged for 200,000 borrowed. At a price of 1 the loan
      // is 50 % of the pledge's value, well under the 91.5 % limit; with a collateral worth less
      // than about 0.55 it would exceed it.
      const pledge = parseUnits(String(2 * borrowed), collateral.decimals)
      // The faucet owns the vault's shares already, and minting more would dilute them.
      if (collateral !== vault) await engine.write('Token', collateral.address, 'mint', [FAUCET, pledge])
      // Approval precedes the deposit, and the deposit precedes the loan it backs.
      await engine.write('Token', collateral.address, 'approve', [morpho.address, pledge])
      await morpho.write('supplyCollateral', [params, pledge, FAUCET, '0x'])
      // The loan is given as an amount, so the share count is zero: Morpho takes one or the other.
      // Borrowing here brings the market to the utilization that the listing states.
      await morpho.write('borrow', [params, parseUnits(String(borrowed), loan.decimals), 0n, FAUCET, FAUCET])
      // Morpho identifies a market by the hash of its five encoded parameters, so their order in
      // `MARKET_PARAMS` matters.
      const marketId = keccak256(encodeAbiParameters(MARKET_PARAMS, [params]))
      listings.push({
        ...terms,
        id: `morpho:${marketId}`,
        protocol: 'Morpho',
        ltv: 0.9,
        lltv: LLTV,
        borrowApr: UTILIZATION,
        supplied: SUPPLIED,
        borrowed,
        exec: {
          adapter: 'morpho',
          params: { ...params, lltv: String(params.lltv), morpho: morpho.address, marketId },
          setup: ['approve', 'authorize'],
        },
      })
    }
    return { listings, router: await place(engine, ROUTER, contract('loops/MorphoLoopRouter')) }
  })
  const documents = await ground.use(loopDocuments)
  documents.list(() => placed().listings)
  return { router: () => placed().router, kyber }
}

const MARKET_PARAMS = parseAbiParameters(
  '(address loanToken, address collateralToken, address oracle, address irm, uint256 lltv)',
)
