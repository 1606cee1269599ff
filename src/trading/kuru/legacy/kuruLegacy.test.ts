/*
 * Runs the legacy trading path against a simulated chain: placing, filling, cancelling,
 * withdrawing, vaults and markets added by address. Each test opens a desk, which joins a trader
 * to a loaded market, acts through the app's own functions, then checks balances and the device's
 * ledger. One world serves the whole file, so trades change a book that later tests share.
 */
import 'fake-indexeddb/auto'

import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { KURU2_USDC } from '#portfolio/kuru/core/kuru2Markets.ts'
import { readKuruFills, readKuruOrders, refreshKuruOrders } from '#trading/kuru/ledgers/kuruLedger.ts'
import { done, kuruTrader } from '#trading/kuru/testing/kuruTrader.ts'
import { walletBalanceRaw } from '#trading/kuru/walletBalanceRaw.ts'
import { createWorld, type World } from '#world/world.ts'

import { addCustomMarket, readCustomMarkets, removeCustomMarket } from './customMarkets.ts'
import type { KuruMarket } from './kuruProtocol.ts'
import { kuruMarginBalances, loadKuruMarkets } from './kuruReads.ts'
import { cancelKuruOrders, placeKuruLimit, withdrawKuruMargin } from './kuruTrades.ts'
import { depositToVault, readVaultPosition, withdrawFromVault } from './kuruVault.ts'

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['kuruLegacy'] })
  // Stubbed before any test runs, so that the code's requests reach the simulated world.
  vi.stubGlobal('fetch', world.fetch)
  world.price('MON', 0.04)
  world.price('ETH', 3000)
  await world.evm('monad')
})
afterAll(() => world.close())

async function desk(id = 'mon-usdc') {
  const someone = await kuruTrader(world)
  // The cast hides a missing market: a wrong id would only fail later, at its first use.
  const market = (await loadKuruMarkets()).find((one) => one.id === id) as KuruMarket
  // Post-only is the default, so a test that wants to take from the book must pass false.
  const place = (side: 'buy' | 'sell', price: string, size: string, postOnly = true) =>
    placeKuruLimit({ ...someone.trader, market, isBuy: side === 'buy', price, size, postOnly })
  return { ...someone, market, place }
}

test('a resting buy shows what is left of it, and is gone once it has filled', async () => {
  const { owner, market, place } = await desk()
  // 5000 × 0.04 is 200; with 0.1 on top and a fee of 0.8, 200.9 of the 1000 USDC leave the wallet.
  await done(place('buy', '0.04', '5000'))
  // 200 locked, 0.05 % on top, and the fee of 0.4 %.
  expect(await walletBalanceRaw(owner, KURU2_USDC)).toBe(799_100_000n)
  await world.feature('kuruLegacy').trade('MON/USDC', 'sell', 0.04, 2000)
  expect(await refreshKuruOrders(owner, [market])).toMatchObject([
    { price: 0.04, size: 5000, live: { size: 3000 } },
  ])
  // The second sale takes the remaining 3000, so the lookup finds no order and the refresh marks
  // the record as filled.
  await world.feature('kuruLegacy').trade('MON/USDC', 'sell', 0.04, 3000)
  expect(await refreshKuruOrders(owner, [market])).toEqual([])
  expect(await readKuruOrders(owner)).toMatchObject([{ status: 'filled' }])
})

test('a cancel frees the margin, which can be withdrawn', async () => {
  const { trader, owner, market, place } = await desk()
  // 0.029 × 1e8 is 2899999.9999999995 in floating point.
  const { created } = await done(place('buy', '0.029', '1000'))
  // Cutting off the decimals instead of rounding would give 2,899,999.
  expect(created).toMatchObject([{ price: 2_900_000n }])
  await done(
    cancelKuruOrders(
      trader,
      market,
      created.map(({ orderId }) => orderId),
    ),
  )
  expect(await readKuruOrders(owner)).toMatchObject([{ status: 'cancelled' }])
  // 1000 × 0.029 is 29, and the 0.05 % on top adds 0.0145. The 0.4 % fee isn't part of the margin.
  expect(await kuruMarginBalances(owner)).toEqual([{ symbol: 'USDC', amount: 29.0145 }])
  await done(withdrawKuruMargin(trader, KURU2_USDC))
  expect(await kuruMarginBalances(owner)).toEqual([])
})

test.each([
  ['buy', '0.041', 'bestAsk'],
  ['sell', '0.039', 'bestBid'],
] as const)('a taking %s is recorded with its own side and the price it got', async (side, price, best) => {
  const { owner, market, place } = await desk()
  await done(place(side, price, '1000', false))
  // The limit crosses the book, at 0.041 for the buy, yet the fill must show the best price on the
  // other side and not the limit.
  expect(await readKuruFills(owner)).toMatchObject([
    { isBuy: side === 'buy', price: market[best], size: 1000, role: 'taker' },
  ])
  // Nothing was left to rest, so the fill is the only trace.
  expect(await readKuruOrders(owner)).toEqual([])
})

test('a crossing post-only order says so, and where its deposit is', async () => {
  const { place } = await desk()
  // The deposit goes through before the order is refused, so the outcome is partial: the money has
  // moved, and the person is told where to.
  expect(await place('sell', '0.03', '1000')).toMatchObject({
    is: 'partial',
    canStartOver: true,
    leaves: 'Your deposit is in your Kuru account.',
    error: { message: expect.stringContaining('post-only') },
  })
})

// The third row costs only 30 USDC, so it is the size that breaks the limit. In the last, 40000 ×
// 0.025 is 1000 USDC, the whole wallet, and 0.4 % of that is the 4 USDC in the sentence.
test.each([
  ['0.0000001', '1000', 'Enter a price.'],
  ['0.03', '1', /^Below the market minimum of 2\d(\.\d+)? MON\.$/],
  ['0.000001', '30000000', /^Above the market maximum/],
  [
    '0.025',
    '40000',
    "Keep 4 USDC in your wallet (not the Kuru account) for ZELVAR's 0.4% fee on this order.",
  ],
])('a buy at %s of %s is refused before anything is signed', async (price, size, sentence) => {
  const { place, signed } = await desk()
  await expect(place('buy', price, size)).rejects.toThrow(sentence)
  // A refusal must come before the first signature, or a deposit could be left behind without its
  // order.
  expect(signed).toEqual([])
})

test('a vault takes both coins, and gives the share back', async () => {
  const { trader, owner, market, signed } = await desk()
  // At a price of 0.04, 2500 MON are worth 100 USDC, so both sides of the deposit have equal
  // value.
  await done(depositToVault(trader, market, '2500', '100'))
  expect(signed).toHaveLength(2)
  const { shares, position } = await readVaultPosition(owner, market)
  expect(position.quote).toBeCloseTo(100, 0)
  // The share is a percentage, not a fraction: 100 USDC are about 0.4 % of some 25,000 in the
  // vault.
  expect(position.sharePct).toBeCloseTo(0.398, 2)
  await done(withdrawFromVault(trader, market, shares))
  expect((await readVaultPosition(owner, market)).position).toEqual({ base: 0, quote: 0, sharePct: 0 })
  // USDC has six decimals, so 0.0000001 is less than its smallest unit and counts as no amount.
  await expect(depositToVault(trader, market, '', '0.0000001')).rejects.toThrow('Enter an amount.')
})

test('only a market that the router knows is added, once, in any letter case', async () => {
  const { owner } = await desk()
  const { unlisted } = world.feature('kuruLegacy')
  await expect(addCustomMarket(owner, '0x12')).rejects.toThrow('Paste the market')
  // The token's address has the right form, so it passes the first check and is refused only after
  // the router was asked.
  await expect(addCustomMarket(owner, KURU2_USDC)).rejects.toThrow('does not know that address')
  // Spaces around the address and capital hex digits are both accepted; the second call then finds
  // the same id and adds no second entry.
  await addCustomMarket(owner, ` 0x${unlisted.slice(2).toUpperCase()} `)
  await addCustomMarket(owner, unlisted)
  const added = await readCustomMarkets(owner)
  expect(added).toMatchObject([
    { id: `addr-${unlisted.toLowerCase()}`, address: unlisted, label: 'WBTC / USDC' },
  ])
  // The added market counts among the five.
  expect(await loadKuruMarkets(added)).toHaveLength(5)
  await removeCustomMarket(owner, unlisted.toLowerCase())
  expect(await readCustomMarkets(owner)).toEqual([])
})
