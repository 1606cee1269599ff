/*
 * Drives the market feed, the order connection and stayConnected over fake sockets and fake
 * timers, so that long waits pass at once. Each test plays the venue by hand: it opens, closes or
 * speaks through the latest socket, then checks what was sent, what listeners heard or how a
 * promise ended. The trader's signatures are a constant.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import type { HelloTradeOrder } from '#trading/hellotrade/core/markets.ts'
import type { Trader } from '#trading/perps/Trader.ts'
import { mayHaveLanded } from '#trading/perps/unanswered.ts'
import { type FakeSocket, fakeSockets } from '#trading/testing/FakeSocket.ts'

import { HelloTradeConnection } from './HelloTradeConnection.ts'
import { HelloTradeMarketFeed } from './HelloTradeMarketFeed.ts'
import { type Line, stayConnected } from './stayConnected.ts'

beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2026, 11, 1) }))
afterEach(() => void vi.useRealTimers())

const sign = async () => '0x01' as const
const trader: Trader = {
  account: { id: 'a', evmAddress: `0x${'11'.repeat(20)}`, kind: 'imported-evm' },
  keyring: { signTypedData: sign, signPersonalMessage: sign, signEvmTransaction: sign },
}
const inst = {
  id: 1,
  symbol: 'BTC',
  quantityPrecision: 5,
  pricePrecision: 2,
  maxLeverage: 40,
  activityStatus: 'ACTIVE',
}
const ORDER: HelloTradeOrder = {
  inst,
  isBuy: true,
  quantity: '1',
  limitPrice: '9',
  marginMode: 'Cross',
  orderType: 'Limit',
  tif: 'IOC',
}
/**
 * Even with 0 ms it lets pending promises run, which signing needs before the next step.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/**
 * Plays the venue's side of a login. The first pause lets the connection sign and send before the
 * answer comes.
 */
async function logIn(socket: FakeSocket, answer: object = { type: 'authenticateSuccess' }) {
  socket.open()
  await pass()
  socket.say(answer)
  await pass()
}

test('the feed waits longer after each failure, subscribes again, and leaves nothing behind', async () => {
  const { all, last, open } = fakeSockets()
  const feed = new HelloTradeMarketFeed(open)
  const stop = feed.onTicker(['BTC'], () => undefined)
  // Closes the current socket and gives the seconds until the next timer fires, which is the retry
  // that opens a new one.
  const waitAfterDrop = async () => {
    const since = Date.now()
    last().close()
    await vi.advanceTimersToNextTimerAsync()
    return (Date.now() - since) / 1000
  }
  // The fifth wait would be 16 seconds (1000 * 2 ** 4 ms) and is capped at 15.
  for (const seconds of [1, 2, 4, 8, 15, 15]) expect(await waitAfterDrop()).toBe(seconds)
  last().open()
  // The first frame on each new socket subscribes to instruments, so the tickers come second.
  expect([feed.isOpen(), last().sent[1]]).toEqual([
    true,
    { type: 'subscribe', channel: 'ticker', symbols: ['BTC'], interval: 1000 },
  ])
  // Opening has reset the count, so the wait is back to 1 second.
  expect([await waitAfterDrop(), feed.isOpen()]).toEqual([1, false])
  // Leaves a retry pending, which stop() has to cancel as well.
  last().close()
  stop()
  expect([vi.getTimerCount(), all.every(({ readyState }) => readyState === 3)]).toEqual([0, true])
})

test('instruments come in one batch, and a symbol is subscribed once', async () => {
  const { last, open } = fakeSockets()
  const feed = new HelloTradeMarketFeed(open)
  const lists: string[][] = []
  feed.onInstruments((list) => lists.push(list.map(({ symbol }) => symbol)))
  last().open()
  for (const data of [{ ...inst, symbol: 'TSLA' }, inst, { symbol: 'BROKEN' }, null])
    last().say({ type: 'marketData', channel: 'instruments', data })
  // As long as the feed's batch wait. The two valid instruments come as one sorted list; the
  // broken record and null are skipped.
  await pass(60)
  expect(lists).toEqual([['BTC', 'TSLA']])
  // Only the first listener subscribes BTC and only the last to stop unsubscribes it. The
  // instrument listener stays, so the socket does too.
  const stops = [1, 2].map(() => feed.onTicker(['BTC'], () => undefined))
  for (const stop of stops) stop()
  expect(last().sent.map(({ type }) => type)).toEqual(['subscribe', 'subscribe', 'unsubscribe'])
})

test.each<[string, (socket: FakeSocket, traderOrderId: unknown) => unknown, string]>([
  ['its reply', (socket, traderOrderId) => socket.say({ traderOrderId, orderStatus: 'Filled' }), 'Filled'],
  ['its error', (socket, traderOrderId) => socket.say({ type: 'error', traderOrderId }), 'refused'],
  ['an error without ids', (socket) => socket.say({ type: 'error' }), 'refused'],
  ['another order’s error', (socket) => socket.say({ type: 'error', orderId: 7 }), 'unsure'],
  [
    'only a report',
    (socket, traderOrderId) => socket.say({ type: 'executionReport', traderOrderId }),
    'unsure',
  ],
  ['a broken line', (socket) => socket.close(), 'unsure'],
])('a placement that gets %s', async (_, answer, ending) => {
  const { last, open } = fakeSockets()
  const connection = new HelloTradeConnection(trader, open)
  // connect() runs first and asks for its socket, so last() finds one. It needs the answer from
  // logIn to finish, hence the two together.
  await Promise.all([connection.connect(), logIn(last())])
  const placed = connection.placeOrder(ORDER).then(
    ({ orderStatus }) => orderStatus,
    (error: unknown) => (mayHaveLanded(error) ? 'unsure' : 'refused'),
  )
  await pass()
  answer(last(), last().sent.at(-1)?.['traderOrderId'])
  // Long enough for a placement without a usable answer to end as unsure.
  await pass(15_000)
  expect(await placed).toBe(ending)
})

test('an older summary is dropped', async () => {
  const { last, open } = fakeSockets()
  const connection = new HelloTradeConnection(trader, open)
  const times: number[] = []
  connection.onSummary(({ time }) => times.push(time))
  await Promise.all([connection.connect(), logIn(last())])
  // 4 is older than 5 and dropped; the text '5' is read as a number, and an equal time passes.
  for (const time of [5, 4, '5', 6]) last().say({ type: 'accountSummary', time, assetPositions: [] })
  expect(times).toEqual([5, 5, 6])
})

test('a dropped line ends "live" and is replaced; a refused login is not repeated', async () => {
  const { all, last, open } = fakeSockets()
  let line: Line = {}
  const stop = stayConnected(
    () => new HelloTradeConnection(trader, open),
    (now) => (line = now),
  )
  await logIn(last())
  expect(line.live).toBeDefined()
  last().close()
  expect(line.live).toBeUndefined()
  await pass(1000)
  // Breaks before its login. The first connection was live for less than 15 seconds and didn't
  // reset the count, so this is the second failure in a row and the wait is 2 seconds.
  last().close()
  await pass(2000)
  await logIn(last(), { type: 'error', message: 'banned' })
  expect([all.length, line.error, last().readyState, vi.getTimerCount()]).toEqual([
    3,
    expect.objectContaining({ message: 'banned' }),
    3,
    0,
  ])
  stop()
})
