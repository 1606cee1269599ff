import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { readPayments } from '#chains/payments.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { HL } from '#config/deployment/perps.ts'
import { chainById } from '#core/chains/chains.ts'
import { asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { crossBacking } from '#trading/hyperliquid/core/account.ts'
import { HL_FEE_WALLET } from '#trading/hyperliquid/core/constants.ts'
import { closingOrder, ordersOf } from '#trading/hyperliquid/core/orders.ts'
import { type TicketForm, firstForm, ticketOf } from '#trading/perps/core/ticket.ts'
import type { Trader } from '#trading/perps/Trader.ts'
import { mayHaveLanded } from '#trading/perps/unanswered.ts'
import { FAULTS, type Fault } from '#world/faults.ts'

import { arbitrumBalances, deposit } from './deposit.ts'
import { cancelOrder, hasLeverage, placeOrders, setLeverage, withdraw } from './exchange.ts'
import { fetchCandles, fetchMarkets } from './marketReads.ts'
import { fetchAccount, fetchOpenOrders, readAccount } from './reads.ts'

const bodyOf = (init: RequestInit | undefined) => asText(init?.body)

const arbitrum = chainById('arbitrum')
const held = (owner: string) => arbitrum && readTokenBalance(arbitrum, owner, HL.usdc)

function lockedAfterFee(trader: Trader): Trader {
  let signatures = 0
  const signEvmTransaction: Trader['keyring']['signEvmTransaction'] = (...request) =>
    ++signatures === 2 ? Promise.reject(new Error('locked')) : trader.keyring.signEvmTransaction(...request)
  return { ...trader, keyring: { ...trader.keyring, signEvmTransaction } }
}

async function onHyperliquid() {
  const { world, account, payer: trader } = await phraseWallet({ with: ['hyperliquid'] })
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  const me = account.evmAddress
  const venue = world.feature('hyperliquid')
  venue.credit(me, 100)
  world.price('ETH', 3000)
  const eth = (await fetchMarkets()).markets.find(({ coin }) => coin === 'ETH')
  if (!eth) throw new Error('ETH is not listed')
  const orders = (form: Partial<TicketForm> = {}) => {
    const terms = {
      price: 3000,
      maxLeverage: 25,
      sizeDecimals: eth.szDecimals,
      freeUsd: 100,
      backing: 'own' as const,
      minNotionalUsd: 10,
    }
    return ordersOf(eth, ticketOf({ ...firstForm({ amount: '30', leverage: '5' }), ...form }, terms))
  }
  return { world, venue, trader, me, eth, orders }
}

test('a short opens with both exits, and its stop closes it', async () => {
  const { world, trader, me, eth, orders } = await onHyperliquid()
  expect(await hasLeverage(trader, eth, 5)).toBe(false)
  await setLeverage(trader, eth, 5, false)
  expect(await hasLeverage(trader, eth, 5)).toBe(true)
  const statuses = await placeOrders(
    trader,
    orders({ isLong: false, takeProfit: '2500', stopLoss: '3100.04' }),
    'normalTpsl',
  )
  expect(statuses).toEqual([{ filled: { totalSz: 0.05, avgPx: 3000 } }, {}, {}])
  expect((await fetchAccount(me)).positions).toMatchObject([
    { symbol: 'ETH', isLong: false, margin: 30, isolated: false },
  ])
  expect(
    (await fetchOpenOrders(me)).orders.map(({ triggerPx }) => triggerPx).toSorted((a, b) => a - b),
  ).toEqual([2500, 3100])
  world.price('ETH', 3200)
  await world.advance(1000)
  expect(await fetchAccount(me)).toMatchObject({ positions: [], equity: expect.closeTo(100 - 10 - 0.155) })
  expect((await fetchCandles('ETH', '1d', 0, Date.now()))[0]?.c).toBe(3200)
})

test('on cross margin the ticket names the liquidation that the venue then has, also beside another position', async () => {
  const { trader, me } = await onHyperliquid()
  const { markets, ctxs } = await fetchMarkets()
  const priceOf = (coin: string) => ctxs.get(coin)?.mark ?? 0
  const maxLeverageOf = (coin: string) => markets.find((market) => market.coin === coin)?.maxLeverage
  for (const market of markets.filter(({ coin }) => ['ETH', 'BTC'].includes(coin))) {
    const account = await fetchAccount(me)
    const ticket = ticketOf(firstForm({ amount: '30', leverage: '5' }), {
      price: priceOf(market.coin),
      maxLeverage: market.maxLeverage,
      sizeDecimals: market.szDecimals,
      freeUsd: account.free,
      backing: crossBacking(account, market, priceOf, maxLeverageOf),
      minNotionalUsd: 10,
    })
    await setLeverage(trader, market, 5, false)
    await placeOrders(trader, ordersOf(market, ticket))
    const opened = (await fetchAccount(me)).positions.find(({ coin }) => coin === market.coin)
    expect((opened?.liquidation ?? 0) / (ticket.liquidation ?? 0), market.coin).toBeCloseTo(1, 2)
  }
  expect((await fetchAccount(me)).positions).toHaveLength(2)
})

test('orders of one millisecond all rest, and one is canceled only once', async () => {
  const { trader, me, eth, orders } = await onHyperliquid()
  await Promise.all(
    ['2900', '2800'].map((limitPrice) => placeOrders(trader, orders({ kind: 'limit', limitPrice }))),
  )
  const [first, second] = (await fetchOpenOrders(me)).orders
  await cancelOrder(trader, eth.asset, first?.oid ?? 0)
  await expect(cancelOrder(trader, eth.asset, first?.oid ?? 0)).rejects.toThrow('already canceled')
  expect(await fetchOpenOrders(me)).toEqual({ orders: [second], isWhole: true })
})

test('a position that another tab has closed is called closed', async () => {
  const { trader, me, eth, orders } = await onHyperliquid()
  await placeOrders(trader, orders())
  const [position] = (await fetchAccount(me)).positions
  if (!position) throw new Error('Nothing was opened.')
  const close = () => placeOrders(trader, [closingOrder(eth, position, 3000)])
  expect(await close()).toMatchObject([{ filled: { totalSz: position.size } }])
  await expect(close()).rejects.toThrow('This position is already closed.')
})

test('a refused entry throws, and a refused stop is told beside the entry that stands', async () => {
  const { world, venue, trader, orders } = await onHyperliquid()
  venue.refusesTriggers = true
  const [entry, stop] = await placeOrders(trader, orders({ stopLoss: '2900' }), 'normalTpsl')
  expect([entry?.filled?.totalSz, humanizeError(stop?.error)]).toEqual([
    0.05,
    expect.stringContaining('Too many open trigger'),
  ])
  await expect(placeOrders(trader, orders({ margin: '9000' }))).rejects.toThrow('not enough free USDC')
  world.price('ETH', 3031)
  await expect(placeOrders(trader, orders())).rejects.toThrow('no fill inside the price limit')
})

test('what was changed after signing is refused', async () => {
  const { world, trader, me, orders } = await onHyperliquid()
  const changing = (from: string, to: string): Trader => ({
    ...trader,
    fetch: (url, init) => world.fetch(url, { ...init, body: bodyOf(init).replace(from, to) }),
  })
  await expect(placeOrders(changing('"0.05"', '"0.06"'), orders())).rejects.toThrow(
    'no account for this wallet',
  )
  await expect(withdraw(changing('20.00', '90.00'), me, '20.00')).rejects.toThrow(
    'no account for this wallet',
  )
})

test('only a refusal counts as "not done"', async () => {
  const { world, trader, me, orders } = await onHyperliquid()
  const isUnsure = (fetch: Fetch) =>
    placeOrders({ ...trader, fetch }, orders()).then(() => 'done', mayHaveLanded)
  const faults: [Fault, boolean][] = [
    [FAULTS.tooManyRequests, false],
    [FAULTS.busy, true],
    [{ garbage: true }, true],
    [{ acceptThenDrop: true }, true],
  ]
  for (const [fault, unsure] of faults) {
    world.fault('hyperliquid', fault)
    expect(await isUnsure(world.fetch), JSON.stringify(fault)).toBe(unsure)
  }
  for (const reply of [null, { status: 'ok' }])
    expect(await isUnsure(async () => Response.json(reply))).toBe(true)
  expect(await isUnsure((url, init) => world.fetch(url, init).then(() => world.fetch(url, init)))).toBe(true)
  expect((await fetchAccount(me)).positions).toMatchObject([{ size: 0.1 }])
})

test('one answer that is missing or null never reads as an empty account', async () => {
  const { world, me } = await onHyperliquid()
  const nullFor =
    (type: string): Fetch =>
    async (url, init) =>
      bodyOf(init).includes(type) ? Response.json(null) : world.fetch(url, init)
  for (const type of ['userAbstraction', 'spotClearinghouseState', 'xyz'])
    await expect(fetchAccount(me, nullFor(type)), type).rejects.toThrow('could not be read')
  world.fault('hyperliquid', FAULTS.dropped)
  expect(await fetchOpenOrders(me)).toEqual({ orders: [], isWhole: false })
})

test('an answer that is missing hides no position, and keeps the value that it had', async () => {
  const { world, trader, me, orders } = await onHyperliquid()
  await placeOrders(trader, orders())
  const whole = await readAccount(me)
  expect(whole).toMatchObject({ unread: [], equity: expect.any(Number) })
  const without =
    (type: string): Fetch =>
    async (url, init) =>
      bodyOf(init).includes(type) ? new Response('', { status: 503 }) : world.fetch(url, init)
  for (const [type, unread] of [
    ['userAbstraction', 'money'],
    ['spotClearinghouseState', 'money'],
    ['xyz', 'xyz'],
  ] as const) {
    const { positions } = whole
    expect(await readAccount(me, undefined, without(type)), type).toMatchObject({
      positions,
      equity: undefined,
      unread: [unread],
    })
    expect(await readAccount(me, whole.answers, without(type)), type).toMatchObject({ equity: whole.equity })
    expect((await fetchMarkets(without(type))).markets).toContainEqual(
      expect.objectContaining({ coin: 'ETH' }),
    )
  }
})

test('a deposit is refused whole, or pays its fee once, also when it stops halfway', async () => {
  const { world, trader, me } = await onHyperliquid()
  await world.fund('arbitrum', me, '0.01')
  await world.fund('arbitrum', me, '50', 'USDC')
  await expect(deposit(trader, '5.02')).rejects.toThrow('the least this wallet sends is 5.03 USDC')
  await expect(deposit(trader, '50.01')).rejects.toThrow('more USDC than your wallet has')

  const halfway = await deposit(lockedAfterFee(trader), '50.00')
  if (halfway.is !== 'partial') throw new Error(halfway.is)
  expect(halfway.leaves).toContain('The rest of your USDC is still in this wallet')
  expect(await readPayments()).toMatchObject([{ use: 'firstStep', amount: 0.2, coin: { symbol: 'USDC' } }])
  expect((await halfway.resume()).is).toBe('done')
  await world.advance(1000)
  expect([await held(me), await held(HL_FEE_WALLET), (await fetchAccount(me)).equity]).toEqual([
    0n,
    200_000n,
    149.8,
  ])

  // One that is abandoned halfway: its fee counts towards the next ones, until it is used up.
  await world.fund('arbitrum', me, '200', 'USDC')
  expect((await deposit(lockedAfterFee(trader), '50.00')).is).toBe('partial')
  // Nor does one node forget it that doesn't know the transfer.
  const end = world.fault('arbitrum-1', { on: /eth_getTransaction/, result: null, times: Infinity })
  expect((await arbitrumBalances(me)).paidAhead).toBe(200_000n)
  end()
  for (const [amount, feesSoFar] of [
    ['20.00', 400_000n],
    ['50.00', 480_000n],
    ['10.00', 520_000n],
  ] as const) {
    expect((await deposit(trader, amount)).is).toBe('done')
    expect(await held(HL_FEE_WALLET), amount).toBe(feesSoFar)
  }
  expect(await held(me)).toBe(119_800_000n)
})
