/*
 * Gathers loop markets from registered sources and serves them as two JSON documents. Set-up code
 * passes a source to `list`; a request then gets the Monad engine, runs the sources side by side
 * on it and joins their listings in order of registration. The current document sends each listing
 * through `published`, which adds derived and constant fields, while the history document turns
 * each into daily points keyed by the listing's id.
 */
import type { Address } from 'viem'

import { DAY } from '#world/clock.ts'
import type { Engine } from '#world/evm/engine.ts'
import type { Ground } from '#world/ground.ts'
import type { LentToken } from '#world/lending/priceBoard.ts'

/** What differs between markets. Amounts are whole tokens, rates yearly fractions. */
export interface Listing {
  /**
   * Keys the market in the history document, where a second listing with the same id would replace
   * the first.
   */
  id: string
  protocol: string
  /**
   * `lst-mon` also puts the collateral's symbol and price into the `lsts` table.
   */
  family: 'lst-mon' | 'stable' | 'pt'
  oracle: 'market' | 'hybrid' | 'exchange-rate'
  collateral: LentToken
  debt: LentToken
  ltv: number
  lltv: number
  /** What one collateral token is worth, in debt tokens. */
  price: number
  yieldApr: number
  incentiveApr?: number
  borrowApr: number
  /**
   * Must be above zero, since utilization divides by it.
   */
  supplied: number
  borrowed: number
  redeemDelayHours?: number
  /**
   * Goes out as it stands, so a bigint has to become a string first: JSON can't carry one.
   */
  exec: { adapter: string; params: Record<string, string | number>; setup?: string[]; minHoldSec?: number }
  notes?: string[]
}

/**
 * Asks what 10^18 shares are worth and scales the answer down: 1.05e18 comes back as 1.05.
 */
export const stakingRate = async (engine: Engine, token: Address) =>
  Number(await engine.read<bigint>('yields/ShMon', token, 'convertToAssets', [10n ** 18n])) / 1e18

/** The generator of `/loops.json` and `/loops-history.json`: both are written anew for each request. */
export function loopDocuments({ backend, clock, evm, market }: Ground) {
  const sources: ((engine: Engine) => Promise<Listing[]> | Listing[])[] = []
  const listings = async () => {
    const engine = await evm('monad').engine()
    return (await Promise.all(sources.map(async (source) => source(engine)))).flat()
  }

  backend('loops.json', async () => {
    const all = await listings()
    // Read once, so that the document and each market's `asOf` carry the same time.
    const generatedAt = clock.now()
    return Response.json({
      version: 1,
      generatedAt,
      monUsd: market.usd('MON'),
      markets: all.map((listing) => ({ ...published(listing), asOf: generatedAt })),
      lsts: all
        .filter(({ family }) => family === 'lst-mon')
        .map(({ collateral, price }) => ({ symbol: collateral.symbol, rate: price })),
      errors: [],
    })
  })
  backend('loops-history.json', async () => {
    // The last of the 31 points falls on now, where both sines are zero, so it equals today's
    // rates. Before that the yield strays by at most a twentieth and the borrow rate by a sixth:
    // 0.045 stays between 0.0375 and 0.0525.
    const histories = (await listings()).map((listing) => [listing.id, history(listing, clock.now())])
    return Response.json({ markets: Object.fromEntries(histories) })
  })
  return { list: (source: (typeof sources)[number]) => void sources.push(source) }
}

function published(listing: Listing) {
  const { id, protocol, family, oracle, collateral, debt, ltv, lltv, price, supplied, borrowed } = listing
  const utilization = borrowed / supplied
  return {
    id,
    protocol,
    protocolTier: protocol === 'Neverland' ? 2 : 1,
    label: `${collateral.symbol} / ${debt.symbol} (${protocol})`,
    family,
    collateral: {
      symbol: collateral.symbol,
      address: collateral.address,
      yieldApr: listing.yieldApr,
      supplyApr: 0,
      incentiveApr: listing.incentiveApr ?? 0,
      mintCostBps: 0,
      instantExit: [
        [supplied / 1_000, 10],
        [supplied / 20, 60],
      ],
      redeemDelayHours: listing.redeemDelayHours ?? 0,
    },
    debt: {
      symbol: debt.symbol,
      address: debt.address,
      borrowApr: listing.borrowApr,
      incentiveApr: 0,
      available: supplied - borrowed,
      irm: { points: RATE_CURVE, totalSupply: supplied, totalBorrow: borrowed },
    },
    ltv,
    lltv,
    oracle,
    oraclePrice: price,
    fairPrice: price,
    collateralCapRemaining: 'Infinity',
    flashFeeBps: 0,
    utilization,
    exec: listing.exec,
    notes: listing.notes,
  }
}

const RATE_CURVE = [
  [0, 0],
  [0.8, 0.08],
  [1, 0.68],
]

/** A month of rates that sway around today's. */
const history = ({ yieldApr, borrowApr, incentiveApr = 0 }: Listing, now: number) =>
  Array.from({ length: 31 }, (_, day) => ({
    t: now - (30 - day) * DAY,
    yieldApr: yieldApr * (1 + Math.sin((30 - day) / 5) / 20),
    borrowApr: borrowApr * (1 + Math.sin((30 - day) / 3) / 6),
    incentiveApr,
    debtIncentiveApr: 0,
  }))
