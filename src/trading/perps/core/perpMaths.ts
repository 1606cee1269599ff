import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'

export interface PerpPosition {
  readonly symbol: string
  readonly isLong: boolean
  readonly size: number
  readonly entry: number
  readonly notional: number
  readonly pnl: number
  /** Return on equity, as a fraction. */
  readonly roe: number
  readonly liquidation: number | null
  readonly margin: number
  readonly leverage: number
}

/** A venue tells of a position more seldom than of its price, which stands beside it. */
export function positionAt<Position extends PerpPosition>(position: Position, price: number): Position {
  const { isLong, size, entry, leverage } = position
  if (!(price > 0 && entry > 0)) return position
  const pnl = (price - entry) * (isLong ? size : -size)
  return { ...position, pnl, notional: price * size, roe: (pnl * leverage) / (entry * size) }
}

/** In units of the last place: 0.29 × 100 is a hair below 29 as a float, and must not round down to 28. */
const HAIR = 1e-9

export type Rounding = 'nearest' | 'up' | 'down'

export function trimDecimalZeros(text: string): string {
  if (!text.includes('.')) return text
  const trimmed = text.replace(/0+$/, '').replace(/\.$/, '')
  return trimmed === '-0' || trimmed === '' ? '0' : trimmed
}

/** A price on a grid of `decimals` places, at least one step. */
export function roundPrice(price: number, decimals: number, mode: Rounding): string {
  const scaled = price * 10 ** decimals
  const steps = { up: Math.ceil(scaled - HAIR), down: Math.floor(scaled + HAIR), nearest: Math.round(scaled) }
  return stepsText(Math.max(steps[mode], 1), decimals)
}

/** Sizes always round down. */
export function fmtSz(size: number, decimals: number): string {
  return Number.isFinite(size) && size > 0
    ? stepsText(Math.floor(size * 10 ** decimals + HAIR), decimals)
    : '0'
}

const stepsText = (steps: number, decimals: number) =>
  trimDecimalZeros((steps / 10 ** decimals).toFixed(decimals))

/** The price `bps` beyond this one, on the side that makes an order fill. */
export const crossed = (price: number, isBuy: boolean, bps: number): number =>
  price * (1 + (isBuy ? bps : -bps) / 10_000)

export function sizeFor(marginUsd: number, leverage: number, price: number, decimals: number): string {
  return price > 0 ? fmtSz((marginUsd * leverage) / price, decimals) : '0'
}

/** For an isolated position, with a maintenance margin of half the least initial one. 0 when there is no estimate. */
export function estimateLiquidation(
  entry: number,
  isLong: boolean,
  leverage: number,
  maxLeverage: number,
): number {
  if (!(entry > 0 && leverage > 0 && maxLeverage > 0)) return 0
  const maintenance = 1 / (2 * maxLeverage)
  const side = isLong ? 1 : -1
  return Math.max(0, entry - (side * entry * (1 / leverage - maintenance)) / (1 - maintenance * side))
}

/** On cross margin the whole account keeps a position open. */
export interface Backing {
  /** What the account would be worth with this market at 0, less the maintenance margin of its other positions. */
  readonly usd: number
  /** What is open on this market; negative for a short. */
  readonly size: number
}

interface Open {
  readonly position: PerpPosition
  readonly isolated: boolean
  readonly maxLeverage: number | undefined
  /** It is on the market of the ticket. */
  readonly isHere: boolean
}

/** Nothing where the maintenance margin of a position can't be told. */
export function backingOf(accountUsd: number, open: readonly Open[]): Backing | undefined {
  let [usd, held] = [accountUsd, 0]
  for (const { position, isolated, maxLeverage, isHere } of open) {
    const { isLong, size, notional, margin } = position
    if (isolated) usd -= margin
    else if (isHere) {
      held = isLong ? size : -size
      usd -= isLong ? notional : -notional
    } else if (maxLeverage) usd -= notional / (2 * maxLeverage)
    else return undefined
  }
  return { usd, size: held }
}

/** Once `size` more is open, bought or sold at `entry`. 0 when no price ends the position. */
export function crossLiquidation(entry: number, size: number, maxLeverage: number, backing: Backing): number {
  const whole = backing.size + size
  if (whole === 0) return 0
  return Math.max(0, (size * entry - backing.usd) / (whole - Math.abs(whole) / (2 * maxLeverage)))
}

export function percentChange(now: number, before: number): number | undefined {
  return before > 0 ? ((now - before) / before) * 100 : undefined
}

/** Dollars, or `percent` of them, with two decimals: cut, so that "all" is never a cent more than there is. */
export function centsText(usd: string | number, percent = 100): string {
  const cents = Number(usd) > 0 ? (scaleDecimal(usd, 2) * BigInt(percent)) / 100n : 0n
  return `${cents / 100n}.${String(cents % 100n).padStart(2, '0')}`
}

export const exceeds = (usd: number, balanceUsd: number): boolean => usd > balanceUsd + HAIR
