/*
 * Runs the REST calls, the order connection and the signing against a simulated world that plays
 * the venue and the chain. One test follows an account from invite to withdrawal. The others pin
 * down how answers are read: which failed write may still have happened, what null means and which
 * 403 blocks a region. The last checks that signing fails under the public profile.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket as NodeSocket } from 'ws'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { asPublicProfile } from '#config/testing/asPublicProfile.ts'
import { closingOrder, entryOrder, exitOrders } from '#trading/hellotrade/core/markets.ts'
import { firstForm, ticketOf } from '#trading/perps/core/ticket.ts'
import { mayHaveLanded } from '#trading/perps/unanswered.ts'
import { HOUR } from '#world/clock.ts'

import { HelloTradeConnection } from './HelloTradeConnection.ts'
import * as rest from './rest.ts'

const TSLA = {
  id: 4,
  symbol: 'TSLA',
  quantityPrecision: 3,
  pricePrecision: 2,
  maxLeverage: 10,
  activityStatus: 'ACTIVE',
}

async function onHelloTrade() {
  const { world, account, payer: trader } = await phraseWallet({ with: ['helloTrade'] })
  // Requests through the global fetch end up in the simulated world until the test is over.
  vi.stubGlobal('fetch', world.fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  return { world, trader, me: account.evmAddress, venue: world.feature('helloTrade') }
}

test('invite, deposit by permit, a short with exits, cancel, close and withdrawal', async () => {
  const { world, trader, me } = await onHelloTrade()
  world.price('TSLA', 400)
  await world.fund('monad', me, '100', 'USDC')
  expect([await rest.hasHelloTradeAccess(me), await rest.fetchHelloTradeSummary(me)]).toEqual([false, null])
  await expect(rest.applyHelloTradeReferral(trader, 'WRONG')).rejects.toThrow('Unknown invite code')
  // Sent as HELLO42: the code is trimmed and put in capitals before it is signed.
  await rest.applyHelloTradeReferral(trader, ' hello42 ')
  await rest.depositHelloTradeMargin(trader, '60.00')
  // The device's clock is then an hour slow.
  await world.advance(HOUR)
  await rest.depositHelloTradeMargin(trader, '0.29')
  await world.advance(1)
  await rest.updateHelloTradeLeverage(trader, TSLA, 4)

  // The stubbed fetch doesn't carry sockets, so the world listens on a real port and localhost in
  // the connection's address is replaced by it.
  const { host } = new URL((await world.listen()).origin)
  const connection = new HelloTradeConnection(
    trader,
    (url) => new NodeSocket(url.replace('localhost', host)) as unknown as WebSocket,
  )
  onTestFinished(() => connection.close())
  await connection.connect()
  const form = {
    ...firstForm({ side: 'short', amount: '50', leverage: '4' }),
    stopLoss: '420',
    takeProfit: '350',
  }
  const ticket = ticketOf(form, {
    price: 400,
    maxLeverage: 10,
    sizeDecimals: 3,
    freeUsd: 60,
    backing: 'own',
    minNotionalUsd: 10,
  })
  for (const order of [entryOrder(TSLA, ticket), ...exitOrders(TSLA, ticket)])
    await connection.placeOrder(order)
  // The entry has filled, so only the two exits are still open, the stop first.
  const [stop, profit] = await rest.fetchHelloTradeOpenOrders(me)
  // Closing a short means buying, so the limit lies above the trigger: 428.4 is 420 plus 2 %.
  expect(stop).toMatchObject({ orderType: 'StopLoss', side: 'Buy', stopPrice: 420, price: 428.4 })
  await connection.cancelOrder(TSLA, profit?.orderId ?? 0)
  expect(await rest.fetchHelloTradeOpenOrders(me)).toEqual([stop])

  const [position] = (await rest.fetchHelloTradeSummary(me))?.positions ?? []
  // 50 at 4x leverage is 200 of TSLA, which at a price of 400 makes 0.5.
  expect(position).toMatchObject({ isLong: false, size: 0.5, leverage: 4, margin: 50 })
  if (position) await connection.placeOrder(closingOrder(TSLA, position, 400))
  await rest.withdrawHelloTradeMargin(trader, '60.09')
  await world.advance(1)
  // 100 - 60.00 - 0.29 + 60.09 = 99.80.
  expect(await rest.readHelloTradeWalletUsdc(me)).toBe(99.8)
})

test('only a refusal of a withdrawal counts as "not done"', async () => {
  const { world, trader, me, venue } = await onHelloTrade()
  venue.invited.add(me.toLowerCase())
  // Gives 'done' for a withdrawal that resolves, otherwise whether its error leaves open that it
  // happened.
  const isUnsure = (fetch = world.fetch) =>
    rest.withdrawHelloTradeMargin({ ...trader, fetch }, '0.00').then(() => 'done', mayHaveLanded)
  expect(await isUnsure(async () => Response.json({ status: 'Rejected' }))).toBe(false)
  expect(await isUnsure(async () => new Response('', { status: 502 }))).toBe(true)
  // The same signed request goes out twice and only the second answer is seen: the copy is refused
  // although the first may have gone through.
  expect(await isUnsure((url, init) => world.fetch(url, init).then(() => world.fetch(url, init)))).toBe(true)
  expect(await isUnsure(async () => new Response('OK'))).toBe('done')
})

test.each([
  ['who may trade', rest.hasHelloTradeAccess],
  ['the account', rest.fetchHelloTradeSummary],
  ['its orders', rest.fetchHelloTradeOpenOrders],
])('null doesn’t say %s', async (_, read) => {
  await expect(read('0x1', async () => Response.json(null))).rejects.toThrow('gave no record')
})

test('only a clear answer blocks a region', async () => {
  const { world, venue } = await onHelloTrade()
  venue.isRegionBlocked = true
  expect(await rest.checkHelloTradeRegion()).toEqual({ ok: false, reason: 'Not offered in your country.' })
  // A bare 403 lacks the region_restricted error, so it doesn't count, though the region is still
  // set as blocked.
  world.fault('hellotrade', { status: 403 })
  expect(await rest.checkHelloTradeRegion()).toEqual({ ok: true })
})

test('the public profile signs nothing', async () => {
  const { trader, me } = await onHelloTrade()
  await asPublicProfile()
  // Imported only after the profile is switched, so that signing is judged by that profile's
  // configuration.
  const { signHelloTradeAction, signHelloTradeLogin } = await import('./sign.ts')
  await expect(signHelloTradeLogin(trader)).rejects.toThrow('signs nothing')
  await expect(signHelloTradeAction(trader, 'Permit', { owner: me })).rejects.toThrow('signs nothing')
})
