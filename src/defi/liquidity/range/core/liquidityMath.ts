// Everything here is rounded down. The pool rounds what it charges up, which `maxWithSlippage` covers.

import { Q128, Q96, sqrtPriceAtTick, type TickRange } from './tickMath.ts'

/** Base units of token0 and of token1. */
export type Amounts = readonly [bigint, bigint]
export type Side = 0 | 1

interface LiquidityPlan {
  readonly liquidity: bigint
  /** What that liquidity takes: never more than was offered. */
  readonly amounts: Amounts
}

const MAX_UINT128 = Q128 - 1n

const liquidityFor0 = (low: bigint, high: bigint, amount: bigint) =>
  (amount * ((low * high) / Q96)) / (high - low)
const liquidityFor1 = (low: bigint, high: bigint, amount: bigint) => (amount * Q96) / (high - low)
const amount0For = (low: bigint, high: bigint, liquidity: bigint) =>
  (liquidity * Q96 * (high - low)) / high / low
const amount1For = (low: bigint, high: bigint, liquidity: bigint) => (liquidity * (high - low)) / Q96

/** The range's two square-root prices, and the pool's held between them. */
function spanOf(sqrtPriceX96: bigint, { tickLower, tickUpper }: TickRange) {
  const low = sqrtPriceAtTick(Math.min(tickLower, tickUpper))
  const high = sqrtPriceAtTick(Math.max(tickLower, tickUpper))
  return { low, high, now: clamp(sqrtPriceX96, low, high) }
}

function liquidityForAmounts(sqrtPriceX96: bigint, range: TickRange, [amount0, amount1]: Amounts): bigint {
  const { low, now, high } = spanOf(sqrtPriceX96, range)
  if (now === low) return liquidityFor0(low, high, amount0)
  if (now === high) return liquidityFor1(low, high, amount1)
  const [from0, from1] = [liquidityFor0(now, high, amount0), liquidityFor1(low, now, amount1)]
  return from0 < from1 ? from0 : from1
}

export function amountsForLiquidity(sqrtPriceX96: bigint, range: TickRange, liquidity: bigint): Amounts {
  const { low, now, high } = spanOf(sqrtPriceX96, range)
  return [amount0For(now, high, liquidity), amount1For(low, now, liquidity)]
}

export function liquidityPlan(sqrtPriceX96: bigint, range: TickRange, offered: Amounts): LiquidityPlan {
  const liquidity = liquidityForAmounts(sqrtPriceX96, range, offered)
  return { liquidity, amounts: amountsForLiquidity(sqrtPriceX96, range, liquidity) }
}

/** How much of the other token goes with an amount of this side; 0 outside the range. */
export function pairedAmount(sqrtPriceX96: bigint, range: TickRange, side: Side, amount: bigint): bigint {
  const { low, now, high } = spanOf(sqrtPriceX96, range)
  if (now === low || now === high) return 0n
  return side === 0
    ? amount1For(low, now, liquidityFor0(now, high, amount))
    : amount0For(now, high, liquidityFor1(low, now, amount))
}

/** What is owed of one token. The pool's counters are meant to overflow. */
export const feesOwed = (liquidity: bigint, growthInside: bigint, growthInsideLast: bigint): bigint =>
  (liquidity * BigInt.asUintN(256, growthInside - growthInsideLast)) / Q128

export const maxWithSlippage = (amount: bigint, bps: number): bigint =>
  amount === 0n ? 0n : (amount * BigInt(10_000 + bps)) / 10_000n + 1n

/** The most that can be offered so that `maxWithSlippage` of it stays within the balance. */
export const mostWithSlippage = (balance: bigint, bps: number): bigint =>
  balance === 0n ? 0n : ((balance - 1n) * 10_000n) / BigInt(10_000 + bps)

/**
 * What the liquidity gives at least while the price stays within the slippage. Near an end of the range the amounts change far
 * more than the price, so a limit on them would refuse most removals.
 */
export function leastForLiquidity(
  sqrtPriceX96: bigint,
  range: TickRange,
  liquidity: bigint,
  bps: number,
): Amounts {
  // The square root moves half as far as the price.
  const at = (by: number) =>
    amountsForLiquidity((sqrtPriceX96 * BigInt(20_000 + by)) / 20_000n, range, liquidity)
  const least = [at(bps)[0], at(-bps)[1]] as const
  return bothSides((side) => (least[side] > 0n ? least[side] - 1n : 0n))
}

export const clampUint128 = (value: bigint): bigint => clamp(value, 0n, MAX_UINT128)

export const bothSides = <Value>(of: (side: Side) => Value): readonly [Value, Value] => [of(0), of(1)]

function clamp(value: bigint, least: bigint, most: bigint): bigint {
  if (value < least) return least
  return value > most ? most : value
}
