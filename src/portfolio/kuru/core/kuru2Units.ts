// A book price is the display price × pricePrecision, a book size the display size × sizePrecision.
import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Kuru2MarketDef } from './kuru2Markets.ts'

/** Fee rates are in parts per ten million. */
export const PPS = 10_000_000n
export const KURU2_MAX_PRICE = 2n ** 32n - 1n
/** Base atoms of slack for rebasing tokens. */
export const REBASE_DUST = 1_000_000n

export interface Precisions {
  readonly pricePrecision: bigint
  readonly sizePrecision: bigint
}

export interface Kuru2MarketParams extends Precisions {
  readonly tickSize: bigint
  /** In quote atoms; a maximum of 0 is none. */
  readonly minQuoteNotional: bigint
  readonly maxQuoteNotional: bigint
  readonly takerFeeCapPps: bigint
  readonly makerFeeCapPps: bigint
  readonly baseToken: Hex
  readonly quoteToken: Hex
  readonly baseDecimals: number
  readonly quoteDecimals: number
  readonly baseSizeMultiplier: bigint
  /** 0 while the market takes orders. */
  readonly state: number
}

export interface Kuru2Market extends Kuru2MarketDef {
  readonly params: Kuru2MarketParams
  /** 0 for a side without orders. */
  readonly bestBid: number
  readonly bestAsk: number
}

export interface SideToken {
  readonly token: Hex
  readonly decimals: number
  readonly symbol: string
}

export function sideToken({ base, quote, params }: Kuru2Market, side: 'base' | 'quote'): SideToken {
  return side === 'base'
    ? { token: params.baseToken, decimals: params.baseDecimals, symbol: base }
    : { token: params.quoteToken, decimals: params.quoteDecimals, symbol: quote }
}

export const dustOf = (market: Kuru2MarketDef | undefined): bigint =>
  market?.rebasing ? 2n * REBASE_DUST : 0n

export const isPow10 = (value: bigint): boolean => /^10*$/.test(String(value))
export const ceilDiv = (a: bigint, b: bigint): bigint => (a + b - 1n) / b
/** How many zeros a power of ten has. */
export const decimalsOf = (precision: bigint): number => String(precision).length - 1

/** Between two ticks a buy rounds down and a sell up: neither trades at a worse price than was typed. */
export function toBookPrice2(price: string | number, params: Kuru2MarketParams, isBuy: boolean): bigint {
  const tick = params.tickSize || 1n
  const units = scaleDecimal(price, decimalsOf(params.pricePrecision), isBuy ? 'floor' : 'ceil')
  return (isBuy ? units / tick : ceilDiv(units, tick)) * tick
}

export const toBookSize2 = (size: string | number, { sizePrecision }: Precisions): bigint =>
  scaleDecimal(size, decimalsOf(sizePrecision))

export const fromBookPrice2 = (price: bigint | number, { pricePrecision }: Precisions): number =>
  Number(price) / Number(pricePrecision)

export const fromBookSize2 = (size: bigint, { sizePrecision }: Precisions): number =>
  Number(size) / Number(sizePrecision)

/** Rounded up, like `feeOfPps`, so that a deposit always covers what the book locks. */
export function quoteAtoms(
  price: bigint,
  size: bigint,
  params: Precisions & { quoteDecimals: number },
): bigint {
  return ceilDiv(
    price * size * 10n ** BigInt(params.quoteDecimals),
    params.pricePrecision * params.sizePrecision,
  )
}

export const baseAtoms = (size: bigint, params: Kuru2MarketParams): bigint => size * params.baseSizeMultiplier

export const feeOfPps = (amount: bigint, pps: bigint): bigint => ceilDiv(amount * pps, PPS)

/** An empty side reads as 0 or as the largest price. */
export function decodeBestBidAsk(pair: readonly [number, number], params: Precisions) {
  const price = (raw: number) => (BigInt(raw) === KURU2_MAX_PRICE ? 0 : fromBookPrice2(raw, params))
  return { bid: price(pair[0]), ask: price(pair[1]) }
}

type Side = readonly [prices: readonly number[], sizes: readonly bigint[]]

/** Best first. Unused levels, which are zero, are left out. */
export function decodeL2Book2(
  [bidPrices, bidSizes, askPrices, askSizes]: readonly [...Side, ...Side],
  params: Precisions,
) {
  const levels = (...[prices, sizes]: Side) =>
    prices
      .map((price, at) => [fromBookPrice2(price, params), fromBookSize2(sizes[at] ?? 0n, params)] as const)
      .filter(([price, size]) => price > 0 && size > 0)
  return { bids: levels(bidPrices, bidSizes), asks: levels(askPrices, askSizes) }
}
