/*
 * Runs legacy orders, vault deposits and the ledgers against a simulated world in which the first
 * Monad node can answer falsely. The stubbed fetch lets the world answer each request and passes
 * what the first node says through the current `lie`; other nodes stay honest. Tests switch `lie`
 * between steps to choose which calls are affected, and afterEach puts it and the clock back. The
 * world is built once and shared by the tests.
 */
import 'fake-indexeddb/auto'

import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { activeChain } from '#chains/activeChain.ts'
import { announceBroadcast, isFailure } from '#lib/outcome.ts'
import { KURU2_USDC } from '#portfolio/kuru/core/kuru2Markets.ts'
import { settleInFlight, trackInFlight } from '#trading/kuru/ledgers/inFlight.ts'
import { readKuruOrders, refreshKuruOrders } from '#trading/kuru/ledgers/kuruLedger.ts'
import { done, kuruTrader } from '#trading/kuru/testing/kuruTrader.ts'
import { createWorld, type World } from '#world/world.ts'

import type { KuruMarket } from './kuruProtocol.ts'
import { loadKuruMarkets } from './kuruReads.ts'
import { cancelKuruOrders, placeKuruLimit } from './kuruTrades.ts'
import { depositToVault, readVaultPosition } from './kuruVault.ts'

/** What the first node makes of an answer to `body`. */
type Lie = (answer: string, body: string) => string
const honest: Lie = (answer) => answer
let lie = honest

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['kuruLegacy'] })
  useSettingsStore.setState({ rpcOverrides: {} })
  const [first = ''] = activeChain('monad').rpcs
  // The body is a JSON text that gets stringified once more, so its quotes are escaped; a lie
  // should look for bare method names in it.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const answer = await world.fetch(url, init)
    return url.startsWith(first)
      ? new Response(lie(await answer.text(), JSON.stringify(init?.body)), answer)
      : answer
  })
  world.price('MON', 0.04)
  await world.evm('monad')
})
afterEach(() => {
  lie = honest
  vi.useRealTimers()
})
afterAll(() => world.close())

async function desk() {
  const someone = await kuruTrader(world)
  const market = (await loadKuruMarkets()).find(({ id }) => id === 'mon-usdc') as KuruMarket
  // The bid lies below the world's MON price of 0.04, so a post-only order can rest on the book.
  // It locks about 30 USDC.
  const order = { ...someone.trader, market, isBuy: true, price: '0.03', size: '1000', postOnly: true }
  return { ...someone, market, order }
}

const without = (address: string, other: string): Lie => {
  // ABI-encoded answers hold an address as padded lower-case hex without its own 0x, so the prefix
  // is cut and the case lowered before the search.
  const plain = (text: string) => text.slice(2).toLowerCase()
  return (answer) => answer.replaceAll(plain(address), plain(other))
}

test('no single node names the vault that gets a deposit', async () => {
  const { trader, owner, market, signed } = await desk()
  const { vault } = await readVaultPosition(owner, market)
  // From here the first node names the USDC contract wherever it should name the vault.
  lie = without(vault, KURU2_USDC)
  await done(depositToVault(trader, market, '2500', '100'))
  // The first call is the USDC approval and the second the deposit. MON needs no approval, so
  // there is no third.
  expect(signed).toMatchObject([{ to: KURU2_USDC }, { to: vault }])
  lie = honest
  expect((await readVaultPosition(owner, market)).position.quote).toBeCloseTo(100, 0)
})

test('an order that a lagging node didn’t have yet is open again', async () => {
  const { trader, owner, market, order } = await desk()
  const { created } = await done(placeKuruLimit(order))
  // With its owner zeroed, the order looks on this node like one that was never recorded.
  lie = without(owner, `0x${'0'.repeat(40)}`)
  expect(await refreshKuruOrders(owner, [market])).toEqual([])
  lie = honest
  // An order that was missing once must not be closed for good: the next honest read finds it
  // again.
  expect(await refreshKuruOrders(owner, [market])).toMatchObject([{ status: 'open', live: { size: 1000 } }])
  expect(await readKuruOrders(owner)).toMatchObject([{ status: 'open' }])
  await done(cancelKuruOrders(trader, market, [created[0]?.orderId ?? 0n]))
  expect(await refreshKuruOrders(owner, [market])).toEqual([])
  expect(await readKuruOrders(owner)).toMatchObject([{ status: 'cancelled' }])
})

/**
 * A null result is how a node answers for a transaction it doesn't know.
 */
const knowsNoTransaction: Lie = (answer, body) =>
  /eth_getTransaction(Receipt|ByHash)/.test(body)
    ? JSON.stringify({ ...JSON.parse(answer), result: null })
    : answer
/**
 * The replacer visits nested values too, so the logs are emptied inside the result while the rest
 * of the receipt stays.
 */
const losesLogs: Lie = (answer, body) =>
  body.includes('eth_getTransactionReceipt')
    ? JSON.stringify(JSON.parse(answer), (key, value: unknown) => (key === 'logs' ? [] : value))
    : answer

test.each([
  ['doesn’t know it', knowsNoTransaction],
  ['has lost its logs', losesLogs],
])('an order that landed enters the ledger although one node %s', async (_, wrong) => {
  const { trader, owner, market, order } = await desk()
  // What a canceled order leaves on Kuru spares the next one its deposit.
  const { created } = await done(placeKuruLimit(order))
  await done(cancelKuruOrders(trader, market, [created[0]?.orderId ?? 0n]))
  // Both cases start with an unknown transaction, so that placing ends as unsure; the lie under
  // test only applies when the order is settled later.
  lie = knowsNoTransaction
  const sent = await placeKuruLimit({ ...order, timeoutMs: 1 })
  expect(isFailure(sent) && sent.is).toBe('unsure')
  // Only Date is faked, since faking the timers as well would stall the waits that the code under
  // test relies on. The clock moves on by six minutes.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 6 * 60_000 })
  lie = wrong
  // Nothing is left in flight, and the next line shows that this is because the order reached the
  // ledger, not because it was dropped.
  expect(await settleInFlight(owner)).toEqual([])
  expect(await refreshKuruOrders(owner, [market])).toMatchObject([{ live: { size: 1000 } }])
})

test('a deposit that no node has after some minutes holds back nothing', async () => {
  // No transaction in the world has this hash, so no node can ever confirm it.
  const hash = `0x${'5'.repeat(64)}` as const
  await trackInFlight(
    '0x1',
    undefined,
    () => {},
    async (onProgress) => {
      await announceBroadcast(onProgress, hash)
      return undefined
    },
  )
  // While it is young the unknown transaction still counts as in flight; six minutes later it no
  // longer does.
  expect(await settleInFlight('0x1')).toMatchObject([{ hash }])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 6 * 60_000 })
  expect(await settleInFlight('0x1')).toEqual([])
})
