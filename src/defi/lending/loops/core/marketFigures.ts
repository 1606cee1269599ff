import type { LoopMarket } from './LoopMarket.ts'

export const oracleRatio = ({ oraclePrice, fairPrice }: LoopMarket): number =>
  fairPrice > 0 ? oraclePrice / fairPrice : 1

export const holdApr = ({ collateral }: LoopMarket): number =>
  collateral.yieldApr + collateral.supplyApr + collateral.incentiveApr

/** Rewards are left out: they don't raise the health factor. */
export const carrySpread = ({ collateral, debt }: LoopMarket, borrowApr = debt.borrowApr): number =>
  collateral.yieldApr + collateral.supplyApr - borrowApr

export const borrowsMon = ({ debt }: LoopMarket): boolean => /^w?mon$/i.test(debt.symbol)

/** Dollars for one debt token; NaN when nobody knows. */
export function debtUnitUsd(market: LoopMarket, monUsd: number): number {
  if (market.debtUsd !== undefined && market.debtUsd > 0) return market.debtUsd
  if (borrowsMon(market)) return monUsd
  return /usd/i.test(market.debt.symbol) ? 1 : Number.NaN
}

export const isStableDebt = ({ debtUsd, debt }: LoopMarket): boolean =>
  debtUsd !== undefined && debtUsd > 0 ? Math.abs(debtUsd - 1) <= 0.1 : /usd|gho|dai/i.test(debt.symbol)

/** Amounts are whole tokens; equity is in debt tokens. */
export function positionEconomics(market: LoopMarket, collateral: number, debt: number) {
  const value = Math.max(0, collateral) * market.fairPrice
  const owed = Math.max(0, debt)
  const equity = value - owed
  if (!(equity > 0)) return { equity, leverage: Infinity, netApr: 0 }
  const leverage = value / equity
  const debtApr = market.debt.incentiveApr - market.debt.borrowApr
  return { equity, leverage, netApr: leverage * holdApr(market) + (owed / equity) * debtApr }
}
