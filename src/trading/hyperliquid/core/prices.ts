import { type Rounding, crossed, roundPrice } from '#trading/perps/core/perpMaths.ts'

import { HL_MAX_PX_DECIMALS } from './constants.ts'

/** The venue takes five significant figures, and the fewer decimals the more its sizes have. Whole numbers always do. */
export function fmtPx(price: number, szDecimals: number, mode: Rounding = 'nearest'): string {
  if (!Number.isFinite(price) || price <= 0) throw new Error('Hyperliquid: bad price')
  const significant = 4 - Math.floor(Math.log10(price))
  return roundPrice(price, Math.max(0, Math.min(HL_MAX_PX_DECIMALS - szDecimals, significant)), mode)
}

/** The limit of an order that is meant to fill at once. */
export function crossingPx(price: number, isBuy: boolean, slippageBps: number, szDecimals: number): string {
  return fmtPx(crossed(price, isBuy, slippageBps), szDecimals, isBuy ? 'up' : 'down')
}
