import { lastPayMs } from '#intents/core/lastPayMs.ts'
import type { StoredDeposit } from '#intents/core/storedDeposit.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { isRecord } from '#lib/isRecord.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { BRIDGE_SOURCES, type BridgeRail, type BridgeTarget } from './bridgeSources.ts'

/** The wallet's fee on an order of the exchange, taken on Monad once the money has arrived there. A stored format. */
export interface BridgeFee {
  /** "native" or the token's contract. */
  readonly token: string
  readonly decimals: number
  readonly symbol: string
  /** Base units, as decimal text. */
  readonly expectedRaw: string
  readonly state: 'due' | 'sending' | 'paid' | 'failed'
  /** Payments of the fee that were started. */
  readonly attempts: number
  readonly error?: string | undefined
}

/** A stored format. Amounts are decimal texts in whole units. */
export interface BridgeOrder extends StoredDeposit {
  readonly rail: BridgeRail
  /** The exchange's id, or the deposit address of an intents order. */
  readonly orderId: string
  readonly from: string
  readonly to: string
  readonly amount: string
  readonly expected: string
  readonly depositAddress: string
  readonly depositMemo?: string
  /** Where the exchange pays the SOL of a hop. */
  readonly hopDeposit?: string
  readonly createdAt: number
  /** The rail's own word. */
  readonly status: string
  readonly statusUrl?: string
  /** ISO time. */
  readonly deadline?: string
  /** The delivery on Monad. */
  readonly hash?: string
  readonly fee?: BridgeFee
}

const TEXTS = ['rail', 'orderId', 'from', 'to', 'amount', 'expected', 'depositAddress', 'status']

export const isBridgeOrder = (value: unknown): value is BridgeOrder =>
  isRecord(value) &&
  typeof value['createdAt'] === 'number' &&
  TEXTS.every((field) => typeof value[field] === 'string')

export const bridgeOrderKey = ({ rail, orderId }: BridgeOrder): string => `${rail} ${orderId}`

export const isOver = ({ status }: BridgeOrder): boolean => /success|refund|overdue|failed/i.test(status)

/** Whether it waits for a deposit that nobody has made from here. */
const isUnpaid = ({ depositTx, status }: BridgeOrder) =>
  !depositTx && /^(wait|PENDING_DEPOSIT$)/i.test(status)

/** Until when its deposit may leave. The exchange names no deadline, and refunds what comes late. */
export function bridgePayableUntilMs(order: BridgeOrder): number {
  const source = BRIDGE_SOURCES.find(({ code }) => code === order.from)
  return lastPayMs(order, source?.deadlineHours ?? 2)
}

/** Whether its deposit can still be made from here. */
export const isBridgePayable = (order: BridgeOrder, nowMs: number): boolean =>
  isUnpaid(order) && !(bridgePayableUntilMs(order) < nowMs)

export const isBridgeLate = (order: BridgeOrder, nowMs: number): boolean =>
  isUnpaid(order) && !isBridgePayable(order, nowMs)

const MOST_ATTEMPTS = 5

export const isFeeDue = ({ status, fee }: BridgeOrder): boolean =>
  /success/i.test(status) && fee?.state === 'due' && fee.attempts < MOST_ATTEMPTS

/** Nothing for a token that the wallet doesn't know on Monad. */
export function bridgeFeeFor(code: BridgeTarget['code'], amount: number): BridgeFee | undefined {
  const token =
    code === 'MON'
      ? { address: 'native', decimals: 18, symbol: code }
      : tokensForChain('monad').find(({ symbol }) => symbol === code)
  if (!token || !(amount > 0)) return undefined
  const { address, decimals, symbol } = token
  const expectedRaw = String(uiToBaseUnits(amount, decimals))
  return { token: address, decimals, symbol, expectedRaw, state: 'due', attempts: 0 }
}
