/*
 * Runs the Kuru trading code end to end against a simulated world: orders, cancels, withdrawals,
 * local ledgers and prices. One world with fixed prices serves the whole file, and each test that
 * trades makes its own funded trader through `desk`. Books, capacity, clock and faults are shared,
 * so a test that disturbs `fetch`, mining or capacity puts it back with `onTestFinished`. Expected
 * amounts are exact, which pins down the rounding and the fees.
 */
import 'fake-indexeddb/auto'

import { parseEther, toFunctionSelector } from 'viem'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { listedPayments } from '#chains/testing/listedPayments.ts'
import { isFailure } from '#lib/outcome.ts'
import {
  KURU2_MARKETS,
  KURU2_NATIVE,
  KURU2_USDC,
  type Kuru2MarketDef,
} from '#portfolio/kuru/core/kuru2Markets.ts'
import { getKuru2Market } from '#portfolio/kuru/getKuru2Market.ts'
import { kuru2PriceUsd } from '#portfolio/kuru/kuru2PriceUsd.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { loadStockHoldings } from '#portfolio/stocks/loadStockHoldings.ts'
import { settleInFlight } from '#trading/kuru/ledgers/inFlight.ts'
import { readKuru2Fills, readKuru2Orders } from '#trading/kuru/ledgers/kuru2Ledger.ts'
import { syncKuru2Orders } from '#trading/kuru/ledgers/syncKuru2Orders.ts'
import { readKuruPositions } from '#trading/kuru/readKuruPositions.ts'
import { done, kuruTrader } from '#trading/kuru/testing/kuruTrader.ts'
import { walletBalanceRaw } from '#trading/kuru/walletBalanceRaw.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { cancelAllKuru2, cancelKuru2 } from './cancelKuru2.ts'
import {
  freeBalanceRaw,
  getKuru2Markets,
  getL2Book2,
  readableHoldings,
  reservedBalanceRaw,
  rootAccountId,
} from './kuru2Reads.ts'
import { describePlacement } from './parseKuru2Receipt.ts'
import { type Kuru2OrderRequest, placeKuru2 } from './placeKuru2.ts'
import { maxWithdrawNow, withdraw2 } from './withdraw2.ts'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['kuru'] })
  vi.stubGlobal('fetch', world.fetch)
  // The maker's best prices are then 0.03996 and 0.04004, 2,997 and 3,003, 199.8 and 200.2.
  world.price('MON', 0.04)
  world.price('ETH', 3000)
  world.price('NVDA', 200)
  await world.evm('monad')
})
afterAll(() => world.close())

const rowOf = (id: string) => KURU2_MARKETS.find((row) => row.id === id) as Kuru2MarketDef

/**
 * Makes a fresh trader with one market. Orders are post-only unless `more` says otherwise, so a
 * price that crosses the book leaves the deposit free in the account instead of trading. Several
 * tests use that to get a free balance.
 */
async function desk(id = 'mon-usdc') {
  const someone = await kuruTrader(world)
  const market = await getKuru2Market(rowOf(id))
  const place = (side: 'buy' | 'sell', price: string, size: string, more: Partial<Kuru2OrderRequest> = {}) =>
    placeKuru2({ ...someone.trader, market, isBuy: side === 'buy', price, size, postOnly: true, ...more })
  return { ...someone, market, place }
}

test('all nine markets are read, with their books best first', async () => {
  const markets = await getKuru2Markets()
  expect(markets.map(({ id }) => id)).toEqual(KURU2_MARKETS.map(({ id }) => id))
  const weth = await getKuru2Market(rowOf('weth-usdc'))
  const { bids, asks } = await getL2Book2(weth)
  // The market's own best prices must agree with the first level on each side of the book.
  expect([bids[0]?.[0], asks[0]?.[0]]).toEqual([weth.bestBid, weth.bestAsk])
  expect([bids.length, asks.length]).toEqual([8, 8])
  expect(await kuru2PriceUsd(rowOf('qqqx-usdc').baseToken.toLowerCase())).toBe(621.3)
  // USDC is what the markets are quoted in, so it gets no price from them.
  expect(await kuru2PriceUsd(KURU2_USDC)).toBeUndefined()
})

test('a balance that can’t be read is named, and hides no other', async () => {
  const { owner, place } = await desk()
  // Far below the best ask, so the order rests and keeps USDC reserved.
  await done(place('buy', '0.02', '5000'))
  const id = await rootAccountId(owner)
  const asks = toFunctionSelector('getBalance(uint40,address)').slice(2)
  // Matches the call data of one balance read: the selector, the root id as a word of 64 hex
  // digits, then WETH's address padded with 24 zeros to a full word. Addresses may differ in
  // letter case, hence the `i` flag.
  const aboutWeth = new RegExp(`${asks}(.{64}0{24}${rowOf('weth-usdc').baseToken.slice(2)})`, 'gi')
  // Swapping the selector for an unknown one makes just the WETH read fail, while the other reads
  // in the same request go through unchanged.
  vi.stubGlobal('fetch', (url: string, init: RequestInit & { body: string }) =>
    world.fetch(url, { ...init, body: init.body.replaceAll(aboutWeth, 'deadbeef$1') }),
  )
  onTestFinished(() => void vi.stubGlobal('fetch', world.fetch))
  const { holdings, unread } = await readableHoldings(id)
  expect(unread).toEqual(['WETH'])
  expect(holdings.filter(({ reserved }) => reserved > 0n)).toMatchObject([{ symbol: 'USDC' }])
})

test('a post-only buy deposits what it locks, is partly filled by a stranger, cancelled and withdrawn', async () => {
  const { trader, owner, market, place, signed } = await desk()
  // 5000 MON at 0.04 is 200 USDC. The price lies under the best ask of 0.04004, so the order
  // rests.
  const { receipt, rootId, feeRaw, unusedRaw } = await done(place('buy', '0.04', '5000'))
  const [paid] = (await listedPayments()).filter(({ payer }) => payer === owner)
  // The deposit is the 200 USDC plus the venue's maker fee of 0.01 %, which is 0.02.
  expect(paid).toMatchObject({ coin: { symbol: 'USDC' }, amount: 200.02, use: 'deposit' })
  // The service fee is 0.4 % of 200 USDC, so 0.8. From 1000 USDC the wallet is left with 1000 -
  // 200.02 - 0.8 = 799.18.
  expect({ feeRaw, unusedRaw }).toEqual({ feeRaw: 800_000n, unusedRaw: 0n })
  expect(await walletBalanceRaw(owner, KURU2_USDC)).toBe(799_180_000n)
  expect(await readKuru2Orders(owner)).toMatchObject([
    { isBuy: true, price: 0.04, size: 5000, status: 'open' },
  ])

  await world.feature('kuru').trade('MON', 'sell', 0.04, 2000)
  // The stranger's 2000 MON cost 80 USDC and 0.008 in maker fee, so 200.02 - 80.008 = 120.012
  // stays reserved.
  expect(await reservedBalanceRaw(rootId, KURU2_USDC)).toBe(120_012_000n)
  expect((await readKuruPositions(owner)).current).toMatchObject({
    open: [{ size: 5000 }],
    balances: [
      { symbol: 'USDC', amount: 120.012 },
      { symbol: 'MON', amount: 2000 },
    ],
  })

  await done(cancelKuru2(trader, market, receipt.placed))
  expect(await readKuru2Orders(owner)).toMatchObject([{ status: 'cancelled' }])
  await done(withdraw2(trader, KURU2_USDC, 'all'))
  // The wallet gets the unused part back: 799.18 + 120.012 = 919.192. The service fee isn't
  // returned.
  expect(await walletBalanceRaw(owner, KURU2_USDC)).toBe(919_192_000n)

  // The next order takes the same slot, and a second cancel of the first must leave it alone.
  await done(place('sell', '0.05', '2000'))
  const count = signed.length
  expect(await cancelKuru2(trader, market, receipt.placed)).toBeUndefined()
  expect(signed).toHaveLength(count)
  // The 2000 MON bought before are all locked in the new sell order, so none are free.
  await expect(withdraw2(trader, KURU2_NATIVE, 'all')).rejects.toThrow('Nothing free to withdraw.')
  expect((await done(cancelAllKuru2(trader, market)))?.removed).toHaveLength(1)
})

test('a post-only order that would cross is not placed and costs no fee', async () => {
  const { owner, place } = await desk()
  // 0.05 is above the best ask of 0.04004. The deposit of 50 USDC plus 0.005 in maker fee
  // therefore stays unused in the account, and no order reaches the ledger.
  const { receipt, feeRaw, unusedRaw } = await done(place('buy', '0.05', '1000'))
  expect(describePlacement(receipt)).toMatch(/post-only order it wasn’t placed/)
  expect({ feeRaw, unusedRaw }).toEqual({ feeRaw: 0n, unusedRaw: 50_005_000n })
  expect(await readKuru2Orders(owner)).toEqual([])
})

test('a taking buy pays its fee on the fill price, and cancels an own order in its way', async () => {
  const { owner, place, market } = await desk('weth-usdc')
  await world.fund('monad', owner, '0.01', 'WETH')
  // A sell at 3000 lies between the maker's 2997 and 3003, so it rests as the best ask and is the
  // first order that the buy below would meet.
  await done(place('sell', '3000', '0.005'))
  const { receipt, feeRaw } = await done(place('buy', '3100', '0.1', { postOnly: false }))
  expect(describePlacement(receipt)).toBe('Your order filled.')
  // The fee follows the fill price, not the limit of 3100: 0.1 WETH at 3003 is 300.3 USDC, and 0.4
  // % of it is 1,201,200 atoms, the same as 3003 * 400.
  expect(feeRaw).toBe(BigInt(Math.round(market.bestAsk * 400)))
  expect(await readKuru2Fills(owner)).toMatchObject([
    { isBuy: true, price: market.bestAsk, size: 0.1, role: 'taker' },
  ])
  // The fill's receipt didn't close the own sell in the ledger by itself being read here; the sync
  // finds nothing open, and the row then reads as cancelled.
  expect(await syncKuru2Orders(owner, [market.id])).toEqual({ open: [], foreign: [] })
  expect(await readKuru2Orders(owner)).toMatchObject([{ status: 'cancelled' }])
})

test('a stock carries no fee, and its sell deposits dust on top', async () => {
  const { owner, place, market } = await desk('nvdax-usdc')
  await world.fund('monad', owner, '2', 'NVDAx')
  const { rootId, feeRaw, unusedRaw } = await done(place('sell', '250', '1'))
  expect({ feeRaw, unusedRaw }).toEqual({ feeRaw: 0n, unusedRaw: 0n })
  // The dust is a million atoms of the base token. It lies free beside the reserved order and
  // isn't reported as unused.
  expect(await freeBalanceRaw(rootId, market.baseToken)).toBe(1_000_000n)
})

test('a held stock that no feed prices is valued at Kuru’s price', async () => {
  const { owner } = await desk()
  await world.fund('monad', owner, '2', 'NVDAx')
  // The feed answers with an empty map, which leaves the venue's book or oracle as the source: 2
  // shares at 200 make 400.
  const prices = { ...defaultPrices(), getPrices: async () => new Map<string, number>() }
  const holdings = await loadStockHoldings({ evmAddress: owner }, [], {
    node: world.fetch,
    market: world.fetch,
    prices,
  })
  expect(holdings).toMatchObject([{ priceUsd: 200, usd: 400 }])
})

test('a wallet that is short signs nothing', async () => {
  const { place, signed } = await desk()
  // The sell needs 10,000 MON, 40 for the 0.4 % fee and 0.15 kept for gas. The wallet holds
  // 10,000, so 40.15 are missing.
  await expect(place('sell', '0.05', '10000')).rejects.toThrow(
    "Need 40.15 more MON in your wallet (order plus ZELVAR's 0.4% fee), keeping a little MON for gas.",
  )
  expect(signed).toEqual([])
})

test('a withdrawal beyond the shared capacity is refused, and the part that fits goes through', async () => {
  const { trader, place } = await desk()
  // A post-only sell at 0.03 would cross the best bid of 0.03996, so it isn't placed and its 9000
  // MON stay free. At 0.04 they are worth about 360 dollars, which is the need named in the
  // refusal below.
  await done(place('sell', '0.03', '9000'))
  await world.feature('kuru').setCapacity(0)
  onTestFinished(() => world.feature('kuru').setCapacity(200_000))
  await expect(withdraw2(trader, KURU2_NATIVE, 'all')).rejects.toThrow(
    /capacity is \$\d+ right now and this needs \$36\d\./,
  )
  const { amount } = await maxWithdrawNow(KURU2_NATIVE, parseEther('9000'))
  expect(amount).toBeLessThan(parseEther('9000'))
  await world.feature('kuru').setCapacity(100)
  // The limit is asked for again, because the capacity has changed since the last answer.
  await done(withdraw2(trader, KURU2_NATIVE, (await maxWithdrawNow(KURU2_NATIVE, parseEther('9000'))).amount))
})

test('an order whose end is unknown stops the next one, and is recorded once when it lands', async () => {
  const { owner, place, signed } = await desk()
  await done(place('buy', '0.05', '2000')) // Not placed: it leaves 100 USDC free.
  await world.mining('monad', false)
  onTestFinished(() => world.mining('monad', true))
  // At most 41 USDC plus fees and margin are needed, which the free 100 USDC cover, so no deposit
  // comes first. With mining off and a timeout of 1 ms, the order is sent but its end stays
  // unknown.
  const order = () => place('buy', '0.041', '1000', { postOnly: false, timeoutMs: 1 })
  const first = await order()
  if (!isFailure(first) || first.is !== 'unsure') throw new Error('it should be unsure')
  // A second order is refused before anything is sent, since the first could still land.
  expect(await order()).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  expect(await settleInFlight(owner)).toMatchObject([{ hash: first.hash }])

  await world.mine('monad')
  const count = signed.length
  // Both ways of learning the outcome run at once, yet the ledger must hold a single fill. Neither
  // may sign anything more, so the late result carries a fee of 0.
  const [open, late] = await Promise.all([settleInFlight(owner), first.checkStatus()])
  expect({ open, late }).toMatchObject({ open: [], late: { feeRaw: 0n } })
  expect(await readKuru2Fills(owner)).toMatchObject([{ size: 1000 }])
  expect(signed).toHaveLength(count)
})

test('a stale oracle gives way to the middle of the book', async () => {
  const { baseToken } = rowOf('qqqx-usdc')
  // The bid at 621.5 stays under the ask of 621.92 and becomes the best one. The middle is then
  // 621.71, clearly apart from the oracle's 621.3.
  await world.feature('kuru').trade('QQQx', 'buy', 621.5, 1)
  await world.advance(900_000)
  await world.mine('monad')
  expect(await kuru2PriceUsd(baseToken)).toBeCloseTo((621.5 + 621.92) / 2)
})

test('while Monad does not answer, open orders stay, unverified', async () => {
  const { owner, place } = await desk()
  await done(place('buy', '0.03', '1000'))
  // Both names are made to fail without end, so retries can't get past the fault. `world.fault`
  // returns its own undo, which runs when the test finishes.
  for (const name of ['monad', 'rpc/monad'])
    onTestFinished(world.fault(name, { ...FAULTS.busy, times: Infinity }))
  expect(await syncKuru2Orders(owner)).toMatchObject({
    open: [{ status: 'open', unverified: true }],
    foreign: [],
  })
  await expect(getKuru2Markets()).rejects.toBeInstanceOf(Error)
})
