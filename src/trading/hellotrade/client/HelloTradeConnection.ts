import { HELLOTRADE } from '#config/deployment/perps.ts'
import { asNumber, asText } from '#lib/asValue.ts'
import { listenTo } from '#lib/listenTo.ts'
import { withFate } from '#lib/outcome.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'
import type { HelloTradeOrder } from '#trading/hellotrade/core/markets.ts'
import { helloTradeCancelMessage, helloTradeOrderMessage } from '#trading/hellotrade/core/messages.ts'
import {
  type HelloTradeAccountSummary,
  type HelloTradeInstrument,
  type HelloTradeReport,
  reportOf,
  summaryOf,
} from '#trading/hellotrade/core/records.ts'
import type { Trader } from '#trading/perps/Trader.ts'

import { signHelloTradeAction, signHelloTradeLogin } from './sign.ts'
import { type Frame, type OpenSocket, frameOf, openSocket, sendFrame } from './sockets.ts'
import { clientT as t } from './texts.ts'

const REPLY_MS = 15_000
const EPOCH_MS = Date.UTC(2024, 0, 1)
const AUTH = 'auth'

/** The code of every failure that is the line's and not the venue's: worth another connection. */
export const LINE_DOWN = 'line-down'

const lineDown = (why: 'unreachable' | 'closed' | 'notConnected' | 'noReply') =>
  new UserError(t(why), { code: LINE_DOWN })

let counter = 0

export function nextTraderOrderId(): number {
  counter = (counter + 1) % 256
  return Math.floor((Date.now() - EPOCH_MS) / 1000) * 256 + counter
}

const helloTradeErrorText = ({ message, code }: Frame) => asText(message) || asText(code) || 'request refused'

/** One login on the trading socket. It is never reopened. A request that was sent and not answered throws as `unsure`. */
export class HelloTradeConnection {
  readonly #trader: Trader
  readonly #openSocket: OpenSocket
  readonly #pending = new Map<string, (answer: Frame | Error) => void>()
  readonly #reportListeners = new Set<(report: HelloTradeReport) => void>()
  readonly #summaryListeners = new Set<(summary: HelloTradeAccountSummary) => void>()
  readonly #dropListeners = new Set<() => void>()
  #socket: WebSocket | undefined
  #lastSummaryTime = 0
  #authenticated = false

  constructor(trader: Trader, open: OpenSocket = openSocket) {
    this.#trader = trader
    this.#openSocket = open
  }

  onReport = (listener: (report: HelloTradeReport) => void) => listenTo(this.#reportListeners, listener)
  onSummary = (listener: (summary: HelloTradeAccountSummary) => void) =>
    listenTo(this.#summaryListeners, listener)
  /** The line broke after the login; not called for `close`. */
  onDrop = (listener: () => void) => listenTo(this.#dropListeners, listener)

  async connect(): Promise<void> {
    if (this.#socket) return
    const socket = (this.#socket = this.#openSocket(HELLOTRADE.wsTrade))
    await new Promise((resolve, reject) => {
      socket.addEventListener('open', resolve)
      for (const end of ['error', 'close'])
        socket.addEventListener(end, () => reject(lineDown('unreachable')))
    })
    socket.addEventListener('message', (event) => this.#receive(frameOf(event)))
    socket.addEventListener('close', () => this.#drop())
    await this.#request(AUTH, { type: 'authenticate', signature: await signHelloTradeLogin(this.#trader) })
    this.#authenticated = true
    sendFrame(socket, { type: 'subscribeTrading' })
    sendFrame(socket, { type: 'subscribeAccountSummary' })
  }

  close(): void {
    const socket = this.#socket
    this.#socket = undefined
    this.#authenticated = false
    sendFrame(socket, { type: 'logout' })
    socket?.close()
    for (const answer of this.#pending.values()) answer(withFate(lineDown('closed'), 'unsure'))
  }

  async placeOrder(order: HelloTradeOrder): Promise<{ orderId: number | null; orderStatus: string }> {
    const { inst, managed } = order
    const message = helloTradeOrderMessage({
      ...order,
      account: this.#trader.account.evmAddress,
      market: inst.id,
      quantityPrecision: inst.quantityPrecision,
      nowMs: Date.now(),
    })
    const signature = await signHelloTradeAction(this.#trader, 'Order', message)
    const traderOrderId = nextTraderOrderId()
    const { orderId, orderStatus } = await this.#request(String(traderOrderId), {
      type: 'placeOrder',
      traderOrderId,
      orderType: order.orderType,
      side: order.isBuy ? 'Buy' : 'Sell',
      instrument: inst.symbol,
      quantity: managed ? null : order.quantity,
      timeInForce: order.tif,
      limitPrice: order.limitPrice,
      stopPrice: order.stopPrice ?? null,
      expiryDate: order.expiryMs ?? null,
      marginMode: order.marginMode,
      signature,
      ...(order.reduceOnly && { reduceOnly: true }),
      ...(managed && { closePosition: true }),
    })
    return { orderId: asNumber(orderId), orderStatus: asText(orderStatus) }
  }

  async cancelOrder({ id, symbol }: HelloTradeInstrument, orderId: number): Promise<void> {
    const message = helloTradeCancelMessage(this.#trader.account.evmAddress, id, orderId, Date.now())
    const signature = await signHelloTradeAction(this.#trader, 'OrderCancel', message)
    await this.#request(`id:${orderId}`, { type: 'cancelOrder', orderId, instrument: symbol, signature })
  }

  #drop(): void {
    const wasLive = this.#authenticated
    this.close()
    if (wasLive) for (const listener of this.#dropListeners) listener()
  }

  #request(key: string, frame: Frame): Promise<Frame> {
    return new Promise((resolve, reject) => {
      if (!sendFrame(this.#socket, frame)) throw lineDown('notConnected')
      const timer = setTimeout(() => {
        this.#pending.get(key)?.(withFate(lineDown('noReply'), 'unsure'))
        // A dead line can look open for minutes, and a late error on it would be taken for the next request's.
        this.#drop()
      }, REPLY_MS)
      this.#pending.set(key, (answer) => {
        clearTimeout(timer)
        this.#pending.delete(key)
        if (answer instanceof Error) reject(answer)
        else resolve(answer)
      })
    })
  }

  #receive(frame: Frame): void {
    const { type } = frame
    if (type === 'executionReport') for (const listener of this.#reportListeners) listener(reportOf(frame))
    else if (type === 'accountSummary') this.#passOn(summaryOf(frame))
    else if (type === 'authenticateSuccess') this.#pending.get(AUTH)?.(frame)
    else if (type === 'error') this.#refused(frame)
    else this.#waiterOf(frame)?.(frame)
  }

  #passOn(summary: HelloTradeAccountSummary | null): void {
    if (!summary || summary.time < this.#lastSummaryTime) return
    this.#lastSummaryTime = summary.time
    for (const listener of this.#summaryListeners) listener(summary)
  }

  #refused(frame: Frame): void {
    const refusal = new ServiceRefusal('HelloTrade', helloTradeErrorText(frame))
    const waiter = this.#waiterOf(frame) ?? this.#pending.get(AUTH)
    if (waiter) return waiter(refusal)
    const [only, another] = this.#pending.values()
    // An error that names some other order doesn't prove that the waiting one was refused.
    const namesAnother = (frame['traderOrderId'] ?? frame['orderId'] ?? null) !== null
    if (!another) only?.(namesAnother ? withFate(refusal, 'unsure') : refusal)
  }

  #waiterOf({ traderOrderId, orderId }: Frame) {
    return this.#pending.get(String(asNumber(traderOrderId))) ?? this.#pending.get(`id:${asNumber(orderId)}`)
  }
}
