import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import { type Backing, backingOf, crossed, percentChange, roundPrice } from '#trading/perps/core/perpMaths.ts'
import type { Ticket } from '#trading/perps/core/ticket.ts'

import type { OrderTerms } from './messages.ts'
import type {
  HelloTradeAccountSummary,
  HelloTradeInstrument,
  HelloTradePosition,
  HelloTradeTicker,
} from './records.ts'

/** In basis points; a triggered order gets twice as much. */
export const HELLOTRADE_PRICE_ALLOWANCE = 100
export const HELLOTRADE_MIN_NOTIONAL = 10
export const HELLOTRADE_FEE_PCT = 0.05
export const HELLOTRADE_INVITE_PATTERN = /^[A-Z\d]{4,7}$/
export const HELLOTRADE_CLASSES = ['stock', 'etf', 'commodity', 'fx', 'crypto'] as const

type HelloTradeClass = (typeof HELLOTRADE_CLASSES)[number]

/** The venue names no classes. What isn't listed here is taken for a stock, which most of its markets are. */
const SYMBOLS: readonly (readonly [HelloTradeClass, RegExp])[] = [
  ['etf', /^(SPY|QQQ|EWY|EWJ|IWM|DIA|GLD|SLV|TLT)$/],
  ['commodity', /^(XAU|XAG|XPT|XPD|WTI|BRENT)$/],
  ['fx', /^(USD|EUR|GBP|JPY|CHF|AUD|CAD|KRW){1,2}$/],
  ['crypto', /^(BTC|ETH|SOL|MON|HYPE|XRP|DOGE|BNB|SUI|NEAR|ZEC)$/],
]

export function helloTradeClassOf(symbol: string): HelloTradeClass {
  return SYMBOLS.find(([, pattern]) => pattern.test(symbol))?.[0] ?? 'stock'
}

export const helloTradeMark = (ticker: HelloTradeTicker | undefined): number => ticker?.markPrice ?? 0

export const helloTradeChange24h = (ticker: HelloTradeTicker | undefined) =>
  ticker?.markPrice ? percentChange(ticker.markPrice, ticker.openPrice24h) : undefined

/** What keeps a position on `symbol` open: the wallet's orders are on cross margin. */
export const helloTradeBacking = (
  { accountValue, positions }: HelloTradeAccountSummary,
  symbol: string,
  markets: readonly HelloTradeInstrument[],
): Backing | undefined =>
  backingOf(
    accountValue,
    positions.map((position) => ({
      position,
      isolated: position.marginMode === 'Isolated',
      maxLeverage: markets.find((market) => market.symbol === position.symbol)?.maxLeverage,
      isHere: position.symbol === symbol,
    })),
  )

export function helloTradeWorstPrice(
  price: number,
  isBuy: boolean,
  allowanceBps: number,
  pricePrecision: number,
): string {
  return roundPrice(crossed(price, isBuy, allowanceBps), pricePrecision, isBuy ? 'up' : 'down')
}

export interface HelloTradeOrder extends OrderTerms {
  readonly inst: HelloTradeInstrument
  readonly stopPrice?: string
  readonly expiryMs?: number
}

function atOnce(
  inst: HelloTradeInstrument,
  isBuy: boolean,
  quantity: string,
  price: number,
  allowanceBps: number,
): HelloTradeOrder {
  const limitPrice = helloTradeWorstPrice(price, isBuy, allowanceBps, inst.pricePrecision)
  return { inst, isBuy, quantity, limitPrice, orderType: 'Limit', tif: 'IOC', marginMode: 'Cross' }
}

export function entryOrder(inst: HelloTradeInstrument, { isLong, size, price }: Ticket): HelloTradeOrder {
  return atOnce(inst, isLong, size, price, HELLOTRADE_PRICE_ALLOWANCE)
}

/** The stop-loss comes first: it is the one that must not be missing. */
export function exitOrders(
  inst: HelloTradeInstrument,
  { isLong, stopLoss, takeProfit }: Ticket,
): HelloTradeOrder[] {
  const triggers = [
    ['StopLoss', stopLoss],
    ['TakeProfit', takeProfit],
  ] as const
  return triggers
    .filter(([, price]) => price > 0)
    .map(([orderType, price]) => ({
      ...atOnce(inst, !isLong, '0', price, 2 * HELLOTRADE_PRICE_ALLOWANCE),
      orderType,
      stopPrice: numToPlain(price),
      managed: true,
      reduceOnly: true,
    }))
}

export function closingOrder(
  inst: HelloTradeInstrument,
  { isLong, size, marginMode }: HelloTradePosition,
  mark: number,
): HelloTradeOrder {
  return {
    ...atOnce(inst, !isLong, numToPlain(size), mark, HELLOTRADE_PRICE_ALLOWANCE),
    reduceOnly: true,
    marginMode,
  }
}
