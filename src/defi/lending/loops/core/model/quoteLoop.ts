import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { carrySpread, holdApr, oracleRatio } from '#defi/lending/loops/core/marketFigures.ts'

import { exitCostBps, ownBorrowRate } from './curves.ts'

export type LoopWarning =
  | 'leverage-above-market-limit'
  | 'liquidation-imminent'
  | 'thin-health'
  | 'borrow-costs-more-than-yield'
  | 'own-borrow-moves-rate'
  | 'exceeds-market-capacity'
  | 'high-utilization'
  | 'thin-exit-liquidity'

export interface CostOptions {
  readonly zelvarFeeBps: number
  readonly horizonDays: number
}

/** Amounts are whole debt tokens. */
export interface LoopQuote {
  readonly marketId: string
  readonly leverage: number
  readonly equity: number
  readonly collateralValue: number
  readonly debt: number
  readonly flashAmount: number
  readonly healthFactor: number
  /** The fall of the oracle's price that liquidates. */
  readonly liquidationDrop: number
  /** The fall of the collateral's market price that does. */
  readonly depegToLiquidation: number
  readonly daysToRateLiquidation: number
  /** Once this position's own debt is added. */
  readonly borrowAprAfter: number
  readonly apr: Readonly<
    Record<
      | 'collateralYield'
      | 'collateralSupply'
      | 'incentives'
      | 'borrowCost'
      | 'gross'
      | 'entryExitCostAnnualised'
      | 'net',
      number
    >
  >
  readonly costs: Readonly<Record<'zelvarFee' | 'mint' | 'flash' | 'exit' | 'total', number>>
  readonly breakevenDays: number
  readonly capacityEquity: number
  readonly fitsCapacity: boolean
  readonly warnings: readonly LoopWarning[]
}

/** Reached by looping to the borrow limit. */
export const maxLeverage = (ltv: number): number => (ltv >= 1 ? Infinity : ltv > 0 ? 1 / (1 - ltv) : 1)

export const flagged = (flags: Partial<Record<LoopWarning, boolean>>): LoopWarning[] =>
  (Object.keys(flags) as LoopWarning[]).filter((flag) => flags[flag])

export function quoteLoop(
  market: LoopMarket,
  options: CostOptions & { readonly equity: number; readonly leverage: number },
): LoopQuote {
  const { equity, zelvarFeeBps, horizonDays } = options
  const leverage = Math.max(1, options.leverage)
  const zelvarFee = (equity * zelvarFeeBps) / 10_000
  const working = equity - zelvarFee
  const flashAmount = (leverage - 1) * working
  const flash = (flashAmount * market.flashFeeBps) / 10_000
  const mint = (leverage * working * market.collateral.mintCostBps) / 10_000
  const debt = flashAmount + flash
  const collateralValue = leverage * working - mint

  const healthFactor = debt === 0 ? Infinity : (collateralValue * oracleRatio(market) * market.lltv) / debt
  const liquidationDrop = Math.max(0, 1 - 1 / healthFactor)
  const borrowAprAfter = ownBorrowRate(market, debt)
  const spread = carrySpread(market, borrowAprAfter)

  const exitBps = exitCostBps(market.collateral.instantExit, debt)
  const exit = (debt * exitBps) / 10_000
  const total = zelvarFee + mint + flash + exit
  const parts = returnParts(market, per(collateralValue, working), per(debt, working), borrowAprAfter)
  const onWorking = parts.collateralYield + parts.collateralSupply + parts.incentives + parts.borrowCost
  const gross = onWorking * per(working, equity)
  const entryExitCostAnnualised = (per(-total, equity) * 365) / Math.max(1, horizonDays)
  const excess = gross - holdApr(market)

  const capacityEquity = capacityAt(market, leverage)
  const fitsCapacity = working <= capacityEquity
  return {
    marketId: market.id,
    leverage,
    equity,
    collateralValue,
    debt,
    flashAmount,
    healthFactor,
    liquidationDrop,
    depegToLiquidation: {
      'exchange-rate': Infinity,
      hybrid: Math.min(1, 2 * liquidationDrop),
      market: liquidationDrop,
    }[market.oracle],
    daysToRateLiquidation: healthFactor <= 1 ? 0 : daysUntilEaten(healthFactor, spread),
    borrowAprAfter,
    apr: { ...parts, gross, entryExitCostAnnualised, net: gross + entryExitCostAnnualised },
    costs: { zelvarFee, mint, flash, exit, total },
    breakevenDays: excess > 0 && equity > 0 ? (total / equity / excess) * 365 : total > 0 ? Infinity : 0,
    capacityEquity,
    fitsCapacity,
    warnings: flagged({
      'leverage-above-market-limit': leverage > maxLeverage(market.ltv) + 1e-9,
      'liquidation-imminent': healthFactor <= 1.02,
      'thin-health': healthFactor > 1.02 && healthFactor < 1.1 && market.oracle !== 'exchange-rate',
      'borrow-costs-more-than-yield': spread < 0,
      'own-borrow-moves-rate': borrowAprAfter > 1.25 * market.debt.borrowApr + 0.005,
      'exceeds-market-capacity': !fitsCapacity,
      'high-utilization': (market.utilization ?? 0) > 0.92,
      'thin-exit-liquidity': exitBps > 300,
    }),
  }
}

/** How long a negative carry spread takes to bring the health factor to 1. */
export const daysUntilEaten = (healthFactor: number, spread: number): number =>
  spread < 0 ? (Math.log(healthFactor) / -spread) * 365 : Infinity

export const per = (amount: number, whole: number): number => (whole > 0 ? amount / whole : 0)

/** `held` and `owed` are multiples of the working equity. */
const returnParts = ({ collateral, debt }: LoopMarket, held: number, owed: number, borrowApr: number) => ({
  collateralYield: held * collateral.yieldApr,
  collateralSupply: held * collateral.supplyApr,
  incentives: held * collateral.incentiveApr + owed * debt.incentiveApr,
  borrowCost: 0 - owed * borrowApr,
})

function capacityAt(market: LoopMarket, leverage: number): number {
  const { debt, flashFeeBps, collateralCapRemaining: room, fairPrice } = market
  const byBorrowing = leverage > 1 ? debt.available / ((leverage - 1) * (1 + flashFeeBps / 10_000)) : Infinity
  const bySupplyCap = Number.isFinite(room) ? (room * fairPrice) / leverage : Infinity
  return Math.max(0, Math.min(byBorrowing, bySupplyCap))
}
