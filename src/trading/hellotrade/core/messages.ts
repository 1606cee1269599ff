// Every message that is signed for HelloTrade. The builders check nothing, and the caller reads the clock.

import { HELLOTRADE, type HelloTradeKind, type HelloTradeSigning } from '#config/deployment/perps.ts'
import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'
import { type TypedData, fieldsOf, typedData } from '#trading/perps/core/typedData.ts'

/** Precisions are counts of decimals. */
export const HELLOTRADE_PRICE_PRECISION = 8
export const HELLOTRADE_COLLATERAL_PRECISION = 6

/** In seconds. `resting` is for orders that wait: a stop must not expire with its signature. */
export const HELLOTRADE_DEADLINES = { short: 300, login: 3600, resting: 365 * 86_400 }

export const HELLOTRADE_ORDER_TYPES = ['Limit', 'StopLimit', 'StopLoss', 'TakeProfit'] as const

export type HelloTradeOrderType = (typeof HELLOTRADE_ORDER_TYPES)[number]
export type HelloTradeTif = 'IOC' | 'GTC'
export type SignedKind = HelloTradeKind | 'Permit'
export type Message = TypedData['message']

const PERMIT = 'address owner,address spender,uint256 value,uint256 nonce,uint256 deadline'

export function helloTradeTypedData(
  signing: HelloTradeSigning,
  kind: SignedKind,
  message: Message,
): TypedData {
  return kind === 'Permit'
    ? typedData(signing.permitDomain, kind, fieldsOf(PERMIT), message)
    : typedData(signing.domain, kind, fieldsOf(signing.types[kind]), message)
}

export const helloTradePayload = (kind: SignedKind, message: Message): string =>
  JSON.stringify({ kind, message })

/** Digits beyond the precision are cut. */
export const helloTradeUnits = (text: string, precision: number): bigint => scaleDecimal(text, precision)

const secondsOf = (nowMs: number) => Math.floor(nowMs / 1000)
const deadlineOf = (nowMs: number) => secondsOf(nowMs) + HELLOTRADE_DEADLINES.short
const stamp = (nowMs: number) => ({ nonce: nowMs, deadline: deadlineOf(nowMs) })
const collateral = (amount: string) => String(helloTradeUnits(amount, HELLOTRADE_COLLATERAL_PRECISION))

export const helloTradeMarginFlags = (marginMode: string): number => (marginMode === 'Isolated' ? 1 : 0)

export interface OrderTerms {
  readonly isBuy: boolean
  readonly quantity: string
  readonly limitPrice: string
  readonly marginMode: string
  readonly orderType: HelloTradeOrderType
  readonly tif: HelloTradeTif
  readonly reduceOnly?: boolean
  /** A take-profit or stop-loss that closes the whole position, whatever its size is by then. */
  readonly managed?: boolean
}

/** Bit 0 isolated, 1 reduce-only, 2 managed; from bit 3 the order type. */
export function helloTradeOrderFlags({ marginMode, reduceOnly, managed, orderType }: OrderTerms): number {
  const type = HELLOTRADE_ORDER_TYPES.indexOf(orderType)
  return helloTradeMarginFlags(marginMode) | (reduceOnly ? 2 : 0) | (managed ? 4 : 0) | (type << 3)
}

export function helloTradeOrderDeadline(
  type: HelloTradeOrderType,
  tif: HelloTradeTif,
  nowSeconds: number,
): number {
  return nowSeconds + HELLOTRADE_DEADLINES[type === 'Limit' && tif === 'IOC' ? 'short' : 'resting']
}

export function helloTradeOrderMessage(
  order: OrderTerms & { account: string; market: number; quantityPrecision: number; nowMs: number },
) {
  const size = order.managed ? 0n : helloTradeUnits(order.quantity, order.quantityPrecision)
  return {
    account: order.account,
    market: order.market,
    size: String(order.isBuy ? size : -size),
    limitPrice: String(helloTradeUnits(order.limitPrice, HELLOTRADE_PRICE_PRECISION)),
    nonce: order.nowMs,
    deadline: helloTradeOrderDeadline(order.orderType, order.tif, secondsOf(order.nowMs)),
    flags: String(helloTradeOrderFlags(order)),
  }
}

export function helloTradeCancelMessage(
  account: string,
  market: number,
  orderId: number | string,
  nowMs: number,
) {
  return { account, market, orderId: String(orderId), ...stamp(nowMs) }
}

/** EIP-2612: lets the vault take exactly this deposit. */
export function helloTradePermitMessage(owner: string, amount: string, tokenNonce: bigint, nowMs: number) {
  const value = collateral(amount)
  return { owner, spender: HELLOTRADE.vault, value, nonce: String(tokenNonce), deadline: deadlineOf(nowMs) }
}

export function helloTradeDepositMessage(account: string, amount: string, nowMs: number) {
  return { account, amount: collateral(amount), market: 0, flags: '0', ...stamp(nowMs) }
}

export function helloTradeWithdrawalMessage(owner: string, amount: string, nowMs: number) {
  return { owner, amount: collateral(amount), market: 0, flags: '0', ...stamp(nowMs) }
}

export function helloTradeLeverageMessage(
  account: string,
  market: number,
  leverage: number,
  marginMode: string,
  nowMs: number,
) {
  const flags = String(helloTradeMarginFlags(marginMode))
  return { account, market, leverage: Math.round(leverage * 100), flags, ...stamp(nowMs) }
}

const loginExpiry = (nowMs: number) => secondsOf(nowMs) + HELLOTRADE_DEADLINES.login

export function helloTradeLoginMessage(owner: string, nowMs: number): string {
  return `Sign in to HelloTrade\nWallet: ${owner}\nTime: ${nowMs}\nExpires: ${loginExpiry(nowMs)}`
}

export function helloTradeLoginPayload(owner: string, nowMs: number): string {
  return JSON.stringify({ owner, time: nowMs, expires: loginExpiry(nowMs) })
}

export function helloTradeRequestMessage(request: {
  body: object
  method: 'POST'
  nonce: string
  path: string
  timestamp: number
  walletAddress: string
}): string {
  const { body, method, nonce, path, timestamp, walletAddress } = request
  return [
    'HelloTrade request',
    `${method} ${path}`,
    walletAddress,
    timestamp,
    nonce,
    JSON.stringify(body),
  ].join('\n')
}
