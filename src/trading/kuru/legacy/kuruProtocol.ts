import { kuru } from '#config/deployment/kuru.ts'
import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import {
  fromBookPrice2,
  fromBookSize2,
  type Precisions,
  quoteAtoms,
  ceilDiv,
  type SideToken,
} from '#portfolio/kuru/core/kuru2Units.ts'
import type { BookOrder } from '#trading/kuru/current/parseKuru2Receipt.ts'
import { marketEvents, type RawLog } from '#trading/kuru/marketEvents.ts'

import { KURU_MARKET_ABI } from './kuruAbi.ts'

export const KURU_MARGIN_ACCOUNT = kuru.legacy.marginAccount
export const KURU_ROUTER = kuru.legacy.router

export interface KuruMarketDef {
  readonly id: string
  readonly address: Hex
  readonly base: string
  readonly quote: string
  readonly label: string
}

export const KURU_MARKETS: readonly KuruMarketDef[] = kuru.legacy.markets.map(([base, quote, address]) => ({
  id: `${base}-${quote}`.toLowerCase(),
  address,
  base,
  quote,
  label: `${base} / ${quote}`,
}))

export interface KuruMarketParams extends Precisions {
  /** The zero address is MON. */
  readonly baseAsset: Hex
  readonly baseDecimals: number
  readonly quoteAsset: Hex
  readonly quoteDecimals: number
  readonly tickSize: bigint
  /** In book units; 0 is no limit. */
  readonly minSize: bigint
  readonly maxSize: bigint
  readonly takerFeeBps: number
  readonly makerFeeBps: number
}

export interface KuruMarket extends KuruMarketDef {
  readonly params: KuruMarketParams
  /** 0 for a side without orders. */
  readonly bestBid: number
  readonly bestAsk: number
}

export type RawKuruParams = readonly [
  number,
  bigint,
  Hex,
  bigint,
  Hex,
  bigint,
  number,
  bigint,
  bigint,
  bigint,
  bigint,
]

export function decodeKuruMarketParams(raw: RawKuruParams): KuruMarketParams {
  return {
    pricePrecision: BigInt(raw[0]),
    sizePrecision: raw[1],
    baseAsset: raw[2],
    baseDecimals: Number(raw[3]),
    quoteAsset: raw[4],
    quoteDecimals: Number(raw[5]),
    tickSize: BigInt(raw[6]),
    minSize: raw[7],
    maxSize: raw[8],
    takerFeeBps: Number(raw[9]),
    makerFeeBps: Number(raw[10]),
  }
}

export function kuruSideToken({ base, quote, params }: KuruMarket, side: 'base' | 'quote'): SideToken {
  return side === 'base'
    ? { token: params.baseAsset, decimals: params.baseDecimals, symbol: base }
    : { token: params.quoteAsset, decimals: params.quoteDecimals, symbol: quote }
}

/** Anybody can list a market, so a precision need not be a power of ten. */
const timesPrecision = (value: string | number, precision: bigint) =>
  (scaleDecimal(value, 36) * precision) / 10n ** 36n

/** Rounded down to a tick. */
export function kuruPriceToBook(
  price: string | number,
  { pricePrecision, tickSize }: KuruMarketParams,
): bigint {
  const units = timesPrecision(price, pricePrecision)
  return tickSize > 0n ? units - (units % tickSize) : units
}

export const kuruSizeToBook = (size: string | number, { sizePrecision }: Precisions): bigint =>
  timesPrecision(size, sizePrecision)

/** The atoms that an order in book units locks. */
export function kuruOrderNeed(isBuy: boolean, price: bigint, size: bigint, params: KuruMarketParams) {
  const { sizePrecision, baseDecimals } = params
  if (!isBuy)
    return { asset: 'base', amount: ceilDiv(size * 10n ** BigInt(baseDecimals), sizePrecision) } as const
  // The book rounds a buy's value up to one price unit before it scales it.
  return {
    asset: 'quote',
    amount: quoteAtoms(ceilDiv(price * size, sizePrecision), sizePrecision, params),
  } as const
}

export interface KuruBook {
  readonly blockNumber: bigint
  readonly bids: readonly (readonly [price: number, size: number])[]
  readonly asks: KuruBook['bids']
}

/**
 * 32-byte words: the block number, the bids as price and size, a zero, the asks. The published build lists
 * its bids worst first, so both sides are sorted.
 */
export function decodeKuruBook(packed: string, params: Precisions): KuruBook {
  const words = (packed.replace(/^0x/, '').match(/.{64}/g) ?? []).map((word) => BigInt(`0x${word}`)).values()
  const next = () => words.next().value ?? 0n
  const side = () => {
    const levels: [number, number][] = []
    for (let price = next(); price !== 0n; price = next())
      levels.push([fromBookPrice2(price, params), fromBookSize2(next(), params)])
    return levels
  }
  return {
    blockNumber: next(),
    bids: side().toSorted(([a], [b]) => b - a),
    asks: side().toSorted(([a], [b]) => a - b),
  }
}

export interface KuruReceipt {
  readonly hash: Hex
  readonly created: BookOrder[]
  readonly cancelled: bigint[]
  /** As the event has them: `price` with 18 decimals, `isBuy` the taker's side. */
  readonly trades: {
    orderId: bigint
    price: bigint
    filledSize: bigint
    isBuy: boolean
    maker: Hex
    taker: Hex
  }[]
}

/** A log without an address counts as the market's. */
export function parseKuruReceipt(hash: Hex, market: string, logs: readonly RawLog[]): KuruReceipt {
  const receipt: KuruReceipt = { hash, created: [], cancelled: [], trades: [] }
  const addressed = logs.map((log) => ({ ...log, address: log.address ?? market }))
  for (const { eventName, args } of marketEvents(KURU_MARKET_ABI, market, addressed)) {
    if (eventName === 'OrdersCanceled') receipt.cancelled.push(...args.orderId.map(BigInt))
    else if (eventName === 'OrderCreated')
      receipt.created.push({
        orderId: BigInt(args.orderId),
        size: args.size,
        price: BigInt(args.price),
        isBuy: args.isBuy,
      })
    else {
      const { orderId, price, filledSize, isBuy, makerAddress: maker, takerAddress: taker } = args
      receipt.trades.push({ orderId: BigInt(orderId), price, filledSize, isBuy, maker, taker })
    }
  }
  return receipt
}
