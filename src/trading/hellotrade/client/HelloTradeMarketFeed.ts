/*
 * Keeps the latest HelloTrade instruments and tickers and passes them to listeners over one shared
 * WebSocket. The first instrument or ticker listener opens it and the last to leave closes it;
 * listeners for the open state don't count. Frames go through #receive into two maps and on to the
 * listeners, tickers at once and instruments in batches. A broken socket is replaced after a
 * growing wait, and the new one subscribes afresh to every symbol still listened to.
 */
import { HELLOTRADE } from '#config/deployment/perps.ts'
import { listenTo } from '#lib/listenTo.ts'
import {
  type HelloTradeInstrument,
  type HelloTradeTicker,
  instrumentOf,
  tickerOf,
} from '#trading/hellotrade/core/records.ts'

import { type Frame, type OpenSocket, backoffMs, frameOf, openSocket, sendFrame } from './sockets.ts'

type InstrumentListener = (instruments: readonly HelloTradeInstrument[]) => void
type TickerListener = (ticker: HelloTradeTicker) => void

/** Instruments arrive one frame each. */
const BATCH_MS = 60

/** Instruments and tickers over one socket, which lives while anybody listens. What it has heard outlives the socket. */
export class HelloTradeMarketFeed {
  readonly #openSocket: OpenSocket
  readonly #instruments = new Map<string, HelloTradeInstrument>()
  readonly #tickers = new Map<string, HelloTradeTicker>()
  readonly #instListeners = new Set<InstrumentListener>()
  readonly #tickListeners = new Map<string, Set<TickerListener>>()
  readonly #stateListeners = new Set<() => void>()
  #socket: WebSocket | undefined
  #isOpen = false
  #failures = 0
  #emitTimer: ReturnType<typeof setTimeout> | undefined
  #retryTimer: ReturnType<typeof setTimeout> | undefined

  constructor(open: OpenSocket = openSocket) {
    this.#openSocket = open
  }

  list = (): HelloTradeInstrument[] =>
    [...this.#instruments.values()].toSorted((a, b) => a.symbol.localeCompare(b.symbol))
  ticker = (symbol: string): HelloTradeTicker | undefined => this.#tickers.get(symbol)
  bySymbol = (symbol: string): HelloTradeInstrument | undefined => this.#instruments.get(symbol)
  /** While it isn't, tickers are old. */
  isOpen = (): boolean => this.#isOpen
  onOpenChange = (listener: () => void): (() => void) => listenTo(this.#stateListeners, listener)

  onInstruments(listener: InstrumentListener): () => void {
    this.#instListeners.add(listener)
    this.#open()
    // A late listener gets the known list at once, before it holds the function that ends its
    // listening.
    if (this.#instruments.size > 0) listener(this.list())
    return () => {
      this.#instListeners.delete(listener)
      this.#closeIfIdle()
    }
  }

  onTicker(symbols: readonly string[], listener: TickerListener): () => void {
    // Worked out before the loop, which gives every symbol a set; after it nothing would look
    // fresh.
    const fresh = symbols.filter((symbol) => !this.#tickListeners.has(symbol))
    for (const symbol of symbols) {
      this.#tickListeners.set(
        symbol,
        (this.#tickListeners.get(symbol) ?? new Set<TickerListener>()).add(listener),
      )
      const known = this.#tickers.get(symbol)
      if (known) listener(known)
    }
    this.#open()
    // On a socket that is still connecting this sends nothing, and the open handler subscribes all
    // symbols instead.
    this.#subscribe(fresh)
    return () => {
      for (const symbol of symbols) this.#tickListeners.get(symbol)?.delete(listener)
      // With two listeners on BTC, the first to stop sends no frame. The empty set has to go too,
      // since #wantOpen counts symbols and would keep the socket open.
      const unheard = symbols.filter((symbol) => this.#tickListeners.get(symbol)?.size === 0)
      for (const symbol of unheard) this.#tickListeners.delete(symbol)
      if (unheard.length > 0)
        sendFrame(this.#socket, { type: 'unsubscribe', channel: 'ticker', symbols: unheard })
      this.#closeIfIdle()
    }
  }

  get #wantOpen(): boolean {
    return this.#instListeners.size + this.#tickListeners.size > 0
  }

  #subscribe(symbols: readonly string[]): void {
    if (symbols.length > 0)
      sendFrame(this.#socket, { type: 'subscribe', channel: 'ticker', symbols, interval: 1000 })
  }

  #open(): void {
    if (this.#socket || !this.#wantOpen) return
    clearTimeout(this.#retryTimer)
    const socket = (this.#socket = this.#openSocket(HELLOTRADE.wsMarket))
    socket.addEventListener('open', () => {
      this.#failures = 0
      this.#setOpen(true)
      sendFrame(socket, { type: 'subscribe', channel: 'instruments' })
      this.#subscribe([...this.#tickListeners.keys()])
    })
    socket.addEventListener('message', (event) => {
      if (this.#socket === socket) this.#receive(frameOf(event))
    })
    const lost = () => {
      // One loss can raise both error and close. After the first, #socket no longer holds this
      // socket, so only one retry is scheduled.
      if (this.#socket !== socket) return
      this.#drop()
      this.#retryTimer = setTimeout(() => this.#open(), backoffMs(this.#failures++))
    }
    socket.addEventListener('error', lost)
    socket.addEventListener('close', lost)
  }

  #receive({ type, channel, data }: Frame): void {
    if (type !== 'marketData') return
    const ticker = channel === 'ticker' && tickerOf(data)
    if (ticker) {
      this.#tickers.set(ticker.symbol, ticker)
      for (const listener of this.#tickListeners.get(ticker.symbol) ?? []) listener(ticker)
    }
    const instrument = channel === 'instruments' && instrumentOf(data)
    if (!instrument) return
    this.#instruments.set(instrument.symbol, instrument)
    // The first instrument starts the wait and later ones join without prolonging it: arrivals at
    // 0, 20 and 50 ms go out as one list at 60 ms.
    this.#emitTimer ??= setTimeout(() => {
      this.#emitTimer = undefined
      const list = this.list()
      for (const listener of this.#instListeners) listener(list)
    }, BATCH_MS)
  }

  #closeIfIdle(): void {
    if (this.#wantOpen) return
    clearTimeout(this.#retryTimer)
    clearTimeout(this.#emitTimer)
    // Left set, the cleared timer would look pending to ??= and no list would go out again.
    this.#emitTimer = undefined
    this.#drop()
  }

  #drop(): void {
    const socket = this.#socket
    // Forgotten before it is closed, so that its close event isn't taken for a loss and retried.
    this.#socket = undefined
    socket?.close()
    this.#setOpen(false)
  }

  #setOpen(isOpen: boolean): void {
    this.#isOpen = isOpen
    for (const listener of this.#stateListeners) listener()
  }
}

export const helloTradeMarketFeed = new HelloTradeMarketFeed()
