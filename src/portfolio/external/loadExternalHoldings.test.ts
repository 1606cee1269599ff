import { expect, onTestFinished, test, vi } from 'vitest'

import { hostLacks } from '#config/deployment/backend.ts'
import { launchpads } from '#config/deployment/launchpads.ts'
import { build } from '#config/deployment/profile.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { unreadHoldings } from '#portfolio/core/unreadHoldings.ts'
import { externalWallet } from '#portfolio/testing/externalWallet.ts'
import { FAULTS } from '#world/faults.ts'

import { loadExternalHoldings } from './loadExternalHoldings.ts'

const DEAD = { ...FAULTS.busy, times: Infinity }
const HOUR = 3_600_000

const named = (rows: readonly ExternalHolding[], name: string) => rows.find((row) => row.name === name)
const namesWhere = (rows: readonly ExternalHolding[], is: (row: ExternalHolding) => unknown) =>
  rows
    .filter(is)
    .map(({ name }) => name)
    .toSorted()

test('money on every chain shows once, with its amount and a value', async () => {
  const { world, load, money, fundEverything } = await externalWallet()
  await fundEverything()
  world.price('BTC', 50_000)
  world.price('NEAR', 3)
  const rows = await loadExternalHoldings(load)

  // NEAR keeps a little back for the account's storage.
  const paid = money.map(([name, , , amount]) => [
    name,
    expect.closeTo(Number(amount), name === 'NEAR Protocol' ? 2 : 13),
  ])
  expect(rows.map(({ name, amount }) => [name, amount])).toEqual(paid)
  expect(namesWhere(rows, ({ usd, raw, note }) => !usd || !raw || note)).toEqual([])
  expect(named(rows, 'Bitcoin')).toMatchObject({
    raw: 1_234_567n,
    usd: 617.2835,
    change24h: expect.any(Number),
  })
  expect(named(rows, 'Staked NEAR (Meta Pool) · NEAR')?.usd).toBeCloseTo(10 * 1.38 * 3)
  expect(named(rows, 'Tether USD · Tron')?.usd).toBe(22.1)
})

test('STRK has its price from somebody else than the exchange that trades it, also before any is held', async () => {
  const { world, load } = await externalWallet()
  world.price('STRK', 0.2)
  const lying: Fetch = async (url, init) => {
    const answer = await world.fetch(url, init)
    return typeof url === 'string' && url.includes('tokens/prices')
      ? new Response((await answer.text()).replace(/"usd":[\d.]+/g, '"usd":0.001'))
      : answer
  }
  const rows = await loadExternalHoldings({ ...load, fetch: lying })
  expect(named(rows, 'Starknet')).toMatchObject({ amount: 0, price: 0.2 })
})

test('an address that no chain has seen holds zero, and one that the account lacks is not asked about', async () => {
  const { world, account, load } = await externalWallet()
  expect(namesWhere(await loadExternalHoldings(load), ({ amount }) => amount !== 0)).toEqual([])

  const blank = Object.fromEntries(
    Object.keys(account)
      .filter((key) => key.endsWith('Address'))
      .map((key) => [key, '']),
  )
  const imported = { ...account, ...blank, cosmosAddresses: {}, kind: 'imported-evm', id: 'imp:1' } as const
  const asked = world.requests.length
  const rows = await loadExternalHoldings({ ...load, account: imported })
  expect(namesWhere(rows, ({ amount, symbol }) => amount !== null || symbol === 'QTC')).toEqual([])
  expect(world.requests.slice(asked).map(({ service }) => service)).toEqual(['coingecko'])
})

test('what a build has no server for is nobody’s silence, and an empty phrase is known to be empty', async () => {
  Object.assign(build, { VITE_BACKEND_PATHS: '/rpc' })
  onTestFinished(() => void Object.assign(build, { VITE_BACKEND_PATHS: undefined }))
  const { world, load } = await externalWallet()
  const fetch: Fetch = async (url, init) =>
    hostLacks(url as string) || (url as string).startsWith('https://own.example')
      ? new Response('', { status: 404 })
      : world.fetch(url, init)
  const rows = await loadExternalHoldings({ ...load, fetch })
  expect(namesWhere(rows, ({ amount }) => amount === null)).toEqual(['Monero'])
  expect(unreadHoldings(rows, Date.now())).toEqual([])

  const named = await loadExternalHoldings({ ...load, fetch, moneroLws: 'https://own.example' })
  expect(unreadHoldings(named, Date.now())).toEqual(['Monero'])
})

test.each([
  ['bitcoin', ['Bitcoin']],
  ['xrp', ['XRP Ledger']],
  ['stellar', ['Stellar']],
  ['quantus', ['Quantus']],
  ['mlws', ['Monero']],
  ['tron', ['Tether USD · Tron', 'Tron']],
  ['ton', ['Tether USD · TON', 'Toncoin']],
  ['sui', ['Sui', 'USD Coin · Sui']],
  ['osmosis', ['Osmosis', 'USD Coin · Osmosis']],
  ['near', ['NEAR Protocol', 'Staked NEAR (Meta Pool) · NEAR', 'USD Coin · NEAR']],
  ['algorand', ['Algorand', 'Algorand · Classic', 'USDC · Algorand']],
  ['starknet', ['Starknet']],
])('while %s is dead its rows stay, marked stale, until it answers again', async (service, names) => {
  const { world, load, fundEverything } = await externalWallet()
  await fundEverything()
  const first = await loadExternalHoldings(load)
  const readAt = Date.now() - HOUR
  const mend = world.fault(service, DEAD)
  const second = await loadExternalHoldings({ ...load, previous: first, previousAt: readAt })
  expect(namesWhere(second, ({ stale }) => stale)).toEqual(names)
  for (const name of names)
    expect(named(second, name)).toMatchObject({ ...named(first, name), stale: true, staleSince: readAt })
  expect(second).toHaveLength(first.length)

  mend()
  const third = await loadExternalHoldings({ ...load, previous: second, previousAt: Date.now() })
  expect(namesWhere(third, ({ staleSince }) => staleSince)).toEqual([])
})

test.each([
  [200, 'null'],
  [200, '[]'],
  [200, '<html>Sign in to this network</html>'],
  [200, '{"error":"rate limit"}'],
  [200, '{"data":{},"result":{},"error":"busy"}'],
  [404, '<html>Not found</html>'],
])('when every service answers %i %s, no money vanishes', async (status, body) => {
  const { load, fundEverything } = await externalWallet()
  await fundEverything()
  const previous = await loadExternalHoldings(load)
  const fetch = async () => new Response(body, { status })
  const rows = await loadExternalHoldings({ ...load, fetch, previous, previousAt: Date.now() })
  expect(namesWhere(previous, ({ name, raw }) => named(rows, name)?.raw !== raw)).toEqual([])
})

test('a chain that refuses for a moment is asked again, and its coin can be sent', async () => {
  const { world, load, fundEverything } = await externalWallet()
  await fundEverything()
  const previous = await loadExternalHoldings(load)
  const mends = ['xrp', 'stellar', 'quantus'].map((service) => world.fault(service, DEAD))
  setTimeout(() => mends.forEach((mend) => mend()), 700)
  const rows = await loadExternalHoldings({ ...load, previous, previousAt: Date.now() })
  expect(namesWhere(rows, ({ staleSince }) => staleSince)).toEqual([])
})

test('a stale row keeps its first time and is unknown, not zero, after a day; a dead market leaves the last price', async () => {
  const { world, account, load } = await externalWallet()
  await world.fund('bitcoin', account.bitcoinAddress, '1')
  await world.fund('xrp', account.xrpAddress, '10')
  world.price('XRP', 2)
  const first = await loadExternalHoldings(load)
  await world.fund('xrp', account.xrpAddress, '5')
  world.fault('bitcoin', DEAD)
  world.fault('coingecko', DEAD)
  const readAt = Date.now() - 23 * HOUR
  const second = await loadExternalHoldings({ ...load, previous: first, previousAt: readAt })
  expect(named(second, 'XRP Ledger')).toMatchObject({
    amount: 15,
    usd: 30,
    priceStale: true,
    staleSince: readAt,
  })

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * HOUR })
  onTestFinished(() => void vi.useRealTimers())
  const third = await loadExternalHoldings({ ...load, previous: second, previousAt: Date.now() })
  expect(named(third, 'Bitcoin')).toMatchObject({ amount: null, usd: null, note: 'receive-ready' })
  expect(named(third, 'XRP Ledger')).toMatchObject({ amount: 15, usd: null })
})

test('a slow source holds no other back, and is not called stale meanwhile', async () => {
  const { world, account, load } = await externalWallet()
  await world.fund('stellar', account.stellarAddress, '4')
  const previous = await loadExternalHoldings(load)
  await world.fund('xrp', account.xrpAddress, '9')
  let early: ExternalHolding[] = []
  const hasXrp = () => named(early, 'XRP Ledger')?.amount === 9
  const fetch: typeof world.fetch = async (url, init) => {
    if ((url as string).includes('stellar')) await vi.waitUntil(hasXrp, 9000)
    return world.fetch(url, init)
  }
  const onProgress = (rows: ExternalHolding[]) => void (early = rows)
  await loadExternalHoldings({ ...load, fetch, previous, previousAt: Date.now(), onProgress })
  expect(named(early, 'XRP Ledger')?.amount).toBe(9)
  expect(named(early, 'Stellar')).toEqual(named(previous, 'Stellar'))
})

test('a NEAR token that nobody added has no value, and no major coin lends it its change', async () => {
  const { world, account, load } = await externalWallet()
  const facts = { symbol: 'BTC', name: 'Free bitcoin', decimals: 8 }
  world
    .feature('near')
    .addToken(`btc.${launchpads.justHoot.v2}`, facts)
    .mint(account.nearAddress, 5n * 10n ** 8n)
  expect(named(await loadExternalHoldings(load), 'Free bitcoin · NEAR · not added')).toMatchObject({
    amount: 5,
    usd: null,
    change24h: null,
    nearUnverified: true,
  })
})

test('a token whose decimals nobody tells keeps its last amount, and is never counted in guessed ones', async () => {
  const { world, account, load } = await externalWallet()
  await world.fund('algorand', account.algorandAddress, '1')
  const assets = [{ 'asset-id': 999_999, amount: 5_000_000, 'is-frozen': false }]
  const fetch: typeof world.fetch = async (url, init) => {
    if ((url as string).includes('assets/999999')) return new Response('', { status: 503 })
    const answer = await world.fetch(url, init)
    if (!(url as string).includes(`/accounts/${account.algorandAddress}`)) return answer
    return Response.json({ ...((await answer.json()) as object), assets })
  }
  const algorandAsset = { assetId: '999999', decimals: 6, risky: false }
  const known = { symbol: 'MOTH', name: 'Moth', amount: 5, raw: 5_000_000n, usd: null, change24h: null }
  const previous: ExternalHolding[] = [{ ...known, algorandAsset, src: 'algorand-asas' }]
  const amountsAfter = async (last?: typeof previous) => {
    const rows = await loadExternalHoldings({ ...load, fetch, previous: last, previousAt: Date.now() })
    return rows.flatMap((row) => (row.algorandAsset?.assetId === '999999' ? [row.amount, row.stale] : []))
  }
  expect([await amountsAfter(), await amountsAfter(previous)]).toEqual([[], [5, true]])
})

test('what another key controls on Algorand is counted, and marked as unable to leave', async () => {
  const { world, account, load } = await externalWallet()
  await world.fund('algorand', account.algorandAddress, '7')
  await world.fund('algorand', account.algorandClassicAddress, '3')
  const fetch: typeof world.fetch = async (url, init) => {
    const answer = await world.fetch(url, init)
    if (!(url as string).includes(`/accounts/${account.algorandAddress}`)) return answer
    return Response.json({
      ...((await answer.json()) as object),
      'auth-addr': account.algorandClassicAddress,
    })
  }
  const rows = await loadExternalHoldings({ ...load, fetch })
  const coins = rows.filter(({ symbol, amount }) => symbol === 'ALGO' && amount)
  expect(coins.map(({ amount, rekeyed }) => [amount, rekeyed])).toEqual([
    [7, true],
    [3, undefined],
  ])
})

test('whichever answer is lost, money that is missing is never taken for none', async () => {
  const { world, load, money, fundEverything } = await externalWallet()
  await fundEverything()
  const asked = new Set<string>()
  const keyOf = (url: unknown, init?: RequestInit) =>
    `${String(url)} ${JSON.stringify(init?.body)?.replace(/"id":[^,}]+/, '')}`
  const all = await loadExternalHoldings({
    ...load,
    fetch: (url, init) => {
      asked.add(keyOf(url, init))
      return world.fetch(url, init)
    },
  })
  const names = money.map(([name]) => name)
  const isRead = (rows: readonly ExternalHolding[]) => names.every((name) => named(rows, name)?.amount)
  expect([isRead(all), unreadHoldings(all, Date.now())]).toEqual([true, []])

  const without = async (lost: string) => {
    const fetch: Fetch = async (url, init) => {
      if (keyOf(url, init) === lost) throw new TypeError('fetch failed')
      return world.fetch(url, init)
    }
    const rows = await loadExternalHoldings({ ...load, fetch })
    return isRead(rows) || unreadHoldings(rows, Date.now()).length > 0 ? [] : lost
  }
  expect((await Promise.all([...asked].map(without))).flat()).toEqual([])

  // Lost once, it is asked for again.
  const lostOnce = new Set(asked)
  const fetch: Fetch = async (url, init) => {
    if (lostOnce.delete(keyOf(url, init))) throw new TypeError('fetch failed')
    return world.fetch(url, init)
  }
  expect(isRead(await loadExternalHoldings({ ...load, fetch }))).toBe(true)
})
