// What the venue sends, read once. Its numbers come as numbers or as texts.

import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { PerpPosition } from '#trading/perps/core/perpMaths.ts'

export interface HelloTradeInstrument {
  readonly id: number
  readonly symbol: string
  readonly quantityPrecision: number
  readonly pricePrecision: number
  readonly maxLeverage: number | undefined
  readonly activityStatus: string
}

export function instrumentOf(data: unknown): HelloTradeInstrument | undefined {
  const record = asRecord(data)
  const symbol = asText(record['symbol'])
  const id = asNumber(record['id'])
  const quantityPrecision = asNumber(record['quantityPrecision'])
  const pricePrecision = asNumber(record['pricePrecision'])
  if (!symbol || id === null || !isDecimals(quantityPrecision) || !isDecimals(pricePrecision))
    return undefined
  const maxLeverage = asNumber(record['maxLeverage']) ?? undefined
  return {
    id,
    symbol,
    quantityPrecision,
    pricePrecision,
    maxLeverage,
    activityStatus: asText(record['activityStatus']),
  }
}

export interface HelloTradeTicker {
  readonly symbol: string
  /** "Trading", "Closed", "Halted", another word or none. */
  readonly status: string
  readonly fundingRate: number | null
  readonly markPrice: number
  readonly openPrice24h: number
}

export function tickerOf(data: unknown): HelloTradeTicker | undefined {
  const { symbol, status, fundingRate, markPrice, openPrice24h } = asRecord(data)
  if (!asText(symbol)) return undefined
  return {
    symbol: asText(symbol),
    status: asText(status),
    fundingRate: asNumber(fundingRate),
    markPrice: asNumber(markPrice) ?? 0,
    openPrice24h: asNumber(openPrice24h) ?? 0,
  }
}

export interface HelloTradePosition extends PerpPosition {
  readonly marginMode: string
}

export interface HelloTradeAccountSummary {
  readonly time: number
  readonly withdrawable: number
  readonly accountValue: number
  readonly positions: readonly HelloTradePosition[]
}

export function summaryOf(data: unknown): HelloTradeAccountSummary | null {
  const { time, withdrawable, marginSummary, assetPositions } = asRecord(data)
  if (!Array.isArray(assetPositions)) return null
  return {
    time: asNumber(time) ?? 0,
    withdrawable: asNumber(withdrawable) ?? 0,
    accountValue: asNumber(asRecord(marginSummary)['accountValue']) ?? 0,
    positions: helloTradePositions(assetPositions),
  }
}

export function helloTradePositions(assetPositions: readonly unknown[]): HelloTradePosition[] {
  return assetPositions.map(asRecord).flatMap((position) => {
    const of = (name: string) => asNumber(position[name]) ?? 0
    if (of('szi') === 0) return []
    return {
      symbol: asText(position['instrument']),
      isLong: of('szi') > 0,
      size: Math.abs(of('szi')),
      entry: of('entryPx'),
      leverage: of('leverage'),
      liquidation: asNumber(position['liquidationPx']),
      margin: of('marginUsed'),
      notional: of('positionValue'),
      pnl: of('unrealizedPnl'),
      roe: of('returnOnEquity'),
      marginMode: asText(position['marginMode']),
    }
  })
}

/** A late read never replaces what the socket has said since. */
export function newerSummary(
  current: HelloTradeAccountSummary | null | undefined,
  next: HelloTradeAccountSummary | null,
) {
  return current && (!next || current.time > next.time) ? current : next
}

export type HelloTradeOpenOrder = ReturnType<typeof openOrderOf>

export function openOrderOf(data: unknown) {
  const order = asRecord(data)
  return {
    orderId: asNumber(order['orderId']) ?? 0,
    instrument: asText(order['instrument']),
    side: asText(order['side']),
    remainingOpenQuantity: asNumber(order['remainingOpenQuantity']) ?? 0,
    orderType: asText(order['orderType']),
    price: asNumber(order['price']),
    stopPrice: asNumber(order['stopPrice']),
    closePosition: order['closePosition'] === true,
  }
}

export type HelloTradeReport = ReturnType<typeof reportOf>

export function reportOf(frame: Readonly<Record<string, unknown>>) {
  return {
    messageType: asText(frame['messageType']),
    isBuy: frame['side'] === 'Buy',
    instrument: asText(frame['instrument']),
    quantity: asNumber(frame['lastFilledQuantity'] ?? frame['filledQuantity']),
    price: asNumber(frame['lastFilledPrice'] ?? frame['filledPrice']),
    cancelReason: asText(frame['cancelReason']),
  }
}
