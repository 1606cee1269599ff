/*
 * Runs gatherPortfolio for one owner against a made-up world of nodes, markets and explorers, and
 * compares the rows, prices and totals it gives. A test usually loads once, hands that result on
 * as `previous`, then breaks or changes some answers and loads again. The world is shared by the
 * whole file and payments stay in it, so a test that adds some has to come after those that
 * compare with EVERYTHING. Faults, and prices that other tests rely on, must be put back by the
 * test that changed them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { chainById } from '#core/chains/chains.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { searchTokensAnew } from '#portfolio/searchTokensAnew.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { FAULTS, type Fault } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { gatherPortfolio, type LoadOptions } from './loadPortfolio.ts'
import type { Sources } from './sources.ts'

const OWNER = {
  evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
  solanaAddress: '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv',
}

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  world.price('MON', 0.05)
  // WETH gets no price of its own here, yet 0.1 of it is expected to count as $300, from this one.
  world.price('ETH', 3000)
  world.price('SOL', 200)
  world.price('BNB', 800)
  world.price('ZELVAR', 0.02)
  world.price('USDC', 1)
  world.price('GLOW', 0.0004)
  world.price('GNO', 130)
  world.price('xDAI', 1)
  world.price('EMBER', 0.0001)
  // Network, amount and token; without a token it is the network's own coin. EVERYTHING below is
  // these ten payments at the prices above, so the two change together.
  for (const payment of [
    ['monad', '100'],
    ['monad', '50', 'ZELVAR'],
    ['monad', '0.1', 'WETH'],
    ['monad', '5000', 'GLOW'],
    ['base', '0.5'],
    ['base', '40', 'USDC'],
    ['bnb', '2'],
    ['solana', '3'],
    ['solana', '25', 'USDC'],
    ['solana', '40000', 'EMBER'],
  ] as const) {
    const [network, amount, token] = payment
    const to = network === 'solana' ? OWNER.solanaAddress : OWNER.evmAddress
    await world.fund(network, to, amount, token)
  }
})
afterAll(() => world.close())

/** As a page that was just opened: nothing is remembered but `previous`. */
function load(
  options: LoadOptions = {},
  settings = {},
  fetch: Fetch = (...question) => world.fetch(...question),
): Promise<Portfolio> {
  // One fetch stands behind every source, so a test that wraps it sees and can alter each request.
  // Prices and majors are made anew for each load; otherwise an earlier load could answer for a
  // later one.
  const sources: Sources = {
    node: fetch,
    market: fetch,
    explorer: fetch,
    prices: defaultPrices(fetch),
    majors: majorTokenFeed(),
  }
  return gatherPortfolio(OWNER, { ...DEFAULT_SETTINGS, ...settings }, sources, options)
}

const row = ({ rows }: Portfolio, chainId: string, symbol: string) =>
  rows.find(({ token }) => token.chainId === chainId && token.symbol === symbol)

/** "base 0.5 ETH $1500", and "stale" or "old price" after what isn't from now. */
const told = ({ rows }: Pick<Portfolio, 'rows'>) =>
  rows
    .filter(({ raw }) => raw > 0n)
    .map(({ chainId, ui, token, usd, staleSince, priceStaleSince }) =>
      [
        `${chainId} ${ui} ${token.symbol} ${usd === null ? '—' : `$${Math.round(usd * 100) / 100}`}`,
        ...(staleSince === undefined ? [] : ['stale']),
        ...(priceStaleSince === undefined ? [] : ['old price']),
      ].join(', '),
    )

const usdc = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'
/**
 * Compared in order, from the highest value to the lowest.
 */
const EVERYTHING = [
  'bnb 2 BNB $1600',
  'base 0.5 ETH $1500',
  'solana 3 SOL $600',
  'monad 0.1 WETH $300',
  'base 40 USDC $40',
  'solana 25 USDC $25',
  'monad 100 MON $5',
  'solana 40000 EMBER $4',
  'monad 5000 GLOW $2',
  'monad 50 ZELVAR $1',
]

const EVERYTHING_BUT_BASE = EVERYTHING.filter((one) => !one.startsWith('base'))

test('everything on every network is there and priced, also what only an explorer or a launchpad knows', async () => {
  const portfolio = await load()
  expect(told(portfolio)).toEqual(EVERYTHING)
  // 1600 + 1500 + 600 + 300 + 40 + 25 + 5 + 4 + 2 + 1.
  expect(portfolio.totalUsd).toBeCloseTo(4077, 6)
  expect(portfolio).toMatchObject({ chainErrors: [], settlementUsd: { MON: 0.05 }, pricedEverything: true })
})

test('one wrong answer about a large coin or a dollar changes no price, and a real crash does', async () => {
  const previous = await load()
  // Changes the text of one service's answers while the others go on telling the truth. A real
  // crash is made with world.price instead, so that all of them agree.
  const saying =
    (service: string, from: string, to: string): Fetch =>
    async (url, init) => {
      const answer = await world.fetch(url, init)
      const lies = typeof url === 'string' && url.includes(service)
      return lies ? new Response((await answer.text()).replaceAll(from, to)) : answer
    }
  const ethFor30 = saying('coingecko', '"current_price":3000', '"current_price":30')
  expect(told(await load({ previous }, {}, ethFor30))).toEqual(EVERYTHING)
  // Puts "0.00" in front of each price, so that a dollar told as "1" becomes "0.001".
  const lied = await load({ previous }, {}, saying('dexscreener', '"priceUsd":"', '"priceUsd":"0.00'))
  expect(told(lied)).toContain('base 40 USDC $40')
  expect(usdPriceOf(lied, { chainId: 'base', address: usdc, symbol: 'USDC' })).toBe(1)

  world.price('ETH', 1000)
  const crashed = told(await load({ previous }))
  // Put back before the expectation, which would otherwise leave ETH at 1000 for the following
  // tests when it fails.
  world.price('ETH', 3000)
  expect(crashed).toContain('base 0.5 ETH $500')
})

test('a network that fails keeps its last amounts, at the price of today', async () => {
  const previous = await load()
  // Changed together with the fault, to tell an old amount from an old price: the 0.5 ETH on base
  // is from the last load, but counts $1000 and not $1500.
  world.price('ETH', 2000)
  // Without an end to the fault, a repeated request would get through and nothing would be stale.
  const mend = world.fault('base', { ...FAULTS.busy, times: Infinity })
  // Nothing is remembered here, so base has no rows that could stand in.
  const first = told(await load())
  // Two failing loads in a row: the second gets rows that are stale already, and must keep their
  // first time rather than take that of the load between.
  const later = await load({ previous: await load({ previous }) })
  mend()
  const healed = await load({ previous: later })
  world.price('ETH', 3000)

  expect(first.filter((one) => one.startsWith('base'))).toEqual([])
  expect(told(later)).toEqual([
    'bnb 2 BNB $1600',
    'base 0.5 ETH $1000, stale',
    'solana 3 SOL $600',
    'monad 0.1 WETH $200',
    'base 40 USDC $40, stale',
    'solana 25 USDC $25',
    'monad 100 MON $5',
    'solana 40000 EMBER $4',
    'monad 5000 GLOW $2',
    'monad 50 ZELVAR $1',
  ])
  expect(later.chainErrors).toEqual([{ chainId: 'base', error: 'HTTP 503' }])
  // 0.5 ETH at 18 decimals, dated from the load that last read it.
  expect(row(later, 'base', 'ETH')).toMatchObject({ raw: 5n * 10n ** 17n, staleSince: previous.fetchedAt })
  expect(healed.rows.filter(({ staleSince }) => staleSince)).toEqual([])
})

test('a silent network delays nobody', async () => {
  const mend = world.fault('base', { silent: true, times: Infinity })
  let seen: Portfolio | undefined
  // Not awaited, because base doesn't answer while the fault lasts. What is there by then is seen
  // through onProgress alone.
  void load({ onProgress: (portfolio) => (seen = portfolio) })
  await expect.poll(() => seen && told(seen), { timeout: 60_000 }).toEqual(EVERYTHING_BUT_BASE)
  // The silent network is named as pending, so its missing money is not taken for an empty
  // balance.
  expect(seen?.pendingChains).toEqual(['base'])
  mend()
})

// Each case has a name, the faults by service, and a line that must be there after two loads under
// those faults. "stale" is expected where the balance could not be read, "old price" where only
// the price is missing. Neither is expected where something else fills the gap: a node still reads
// the WETH that its explorer forgot, and another market prices it while DexScreener fails.
test.each([
  ['a token whose balance nobody tells', { base: { on: 'eth_call' } }, 'base 40 USDC $40, stale'],
  ['a token on Solana', { solana: { on: 'getTokenAccountsByOwner' } }, 'solana 25 USDC $25, stale'],
  ['a token that its explorer forgot', { etherscan: {} }, 'monad 0.1 WETH $300'],
  ['a price that one market tells', { dexscreener: {} }, 'monad 0.1 WETH $300'],
  ['a price that nad.fun tells', { nadfun: {} }, 'monad 5000 GLOW $2, old price'],
  [
    'a price that pump.fun tells, and Jupiter in its place',
    { pumpfun: {}, 'jupiter-data': {} },
    'solana 40000 EMBER $4, old price',
  ],
  [
    'a price that no market tells',
    { dexscreener: {}, geckoterminal: {}, nadfun: {}, pumpfun: {}, 'jupiter-data': {} },
    'monad 0.1 WETH $300, old price',
  ],
])('%s stays as it was', async (_, broken, expected) => {
  const previous = await load()
  // `on` narrows a fault to the requests that it names; an empty one hits the whole service.
  const faults = Object.entries<Fault>(broken).map(([service, fault]) =>
    world.fault(service, { ...fault, status: 500, times: Infinity }),
  )
  // The load between must hand on the original times, not its own.
  const later = await load({ previous: await load({ previous }) })
  for (const mend of faults) mend()
  expect(told(later)).toContain(expected)
  // Takes the one time that a row has, and drops rows that have none. Any time but that of the
  // first load fails the test.
  const since = later.rows.flatMap(({ staleSince, priceStaleSince }) => staleSince ?? priceStaleSince ?? [])
  expect(since.filter((time) => time !== previous.fetchedAt)).toEqual([])
  expect(later.totalUsd).toBeCloseTo(previous.totalUsd, 6)
})

test('a coin whose pool was emptied leaves the total at once', async () => {
  const only = ['monad']
  const previous = await load({ only })
  const address = tokenAddress('monad', 'ZELVAR')
  // Only the liquidity of ZELVAR's pools is set to zero. The rest of the answer, its price
  // included, stays as the world tells it.
  const emptied: Fetch = async (url, init) => {
    const answer = await world.fetch(url, init)
    if (!(url as string).includes('/dexscreener/tokens/')) return answer
    const pools = (await answer.json()) as { baseToken: { address: string } }[]
    const liquidity = { usd: 0, base: 0, quote: 0 }
    return Response.json(
      pools.map((pool) => (pool.baseToken.address === address ? { ...pool, liquidity } : pool)),
    )
  }
  const later = await load({ only, previous }, {}, emptied)
  // The last price is kept apart as unchecked and no longer counts: 50 ZELVAR at 0.02 take $1 off
  // the total.
  expect(row(later, 'monad', 'ZELVAR')).toMatchObject({ usd: null, uncheckedPrice: 0.02 })
  expect(later.totalUsd).toBeCloseTo(previous.totalUsd - 1, 6)
})

test('money of a test network is worth nothing, whatever it calls itself', async () => {
  await world.fund('arc-testnet', OWNER.evmAddress, '25')
  // The network has to be switched on for this load. The full load of the next test leaves it out,
  // and so doesn't list these 25 USDC.
  const portfolio = await load({ only: ['arc-testnet'] }, { chainEnabled: { 'arc-testnet': true } })
  expect(told(portfolio)).toEqual(['arc-testnet 25 USDC $0'])
  // Worth 0 is a known value, unlike null, so everything still counts as priced.
  expect(portfolio).toMatchObject({ totalUsd: 0, pricedEverything: true })
})

test('privacy mode asks nobody but the nodes, and knows no price but a dollar', async () => {
  const previous = await load()
  const asked: unknown[] = []
  // Nodes are asked by POST. A single GET among the recorded methods would mean that somebody else
  // was asked.
  const portfolio = await load({ previous }, { privacyMode: true }, (url, init) => {
    asked.push(init?.method)
    return world.fetch(url, init)
  })
  expect(new Set(asked)).toEqual(new Set(['POST']))
  // Sorted, because the order by value says little when most values are unknown. `previous` holds
  // a price for each of these coins, and still none is shown but the dollar's.
  expect(told(portfolio).toSorted()).toEqual([
    'base 0.5 ETH —',
    'base 40 USDC $40',
    'bnb 2 BNB —',
    'monad 0.1 WETH —',
    'monad 100 MON —',
    'monad 50 ZELVAR —',
    'monad 5000 GLOW —',
    'solana 25 USDC $25',
    'solana 3 SOL —',
    'solana 40000 EMBER —',
  ])
  // The two USDC balances, 40 and 25.
  expect(portfolio).toMatchObject({ pricedEverything: false, settlementUsd: { MON: null }, totalUsd: 65 })
})

test('the coin of an added network is there, and worth nothing that its symbol alone says', async () => {
  await world.fund('arbitrum', OWNER.evmAddress, '7')
  // The added network borrows Arbitrum's nodes, so the 7 ETH just paid there turn up under its own
  // id.
  const { rpcs = [], explorer = '' } = chainById('arbitrum') ?? {}
  const added = {
    id: 'custom-57073',
    kind: 'evm',
    name: 'Mine',
    chainId: 57_073,
    gasToken: { symbol: 'ETH', decimals: 18 },
    rpcs,
    explorer,
    defaultEnabled: true,
  }
  const portfolio = await load({ only: [added.id] }, { userNetworks: [added] })
  expect(told(portfolio)).toEqual(['custom-57073 7 ETH —'])
  // Unlike on the test network, the value is unknown rather than zero, so pricedEverything is
  // false.
  expect(portfolio).toMatchObject({ totalUsd: 0, pricedEverything: false, chainErrors: [] })
})

test('after a real crash a coin without a pool on its network follows, too', async () => {
  await world.fund('robinhood', OWNER.evmAddress, '2')
  await world.fund('hedera', OWNER.evmAddress, '100')
  world.price('HBAR', 1)
  const only = ['robinhood', 'hedera']
  const previous = await load({ only })
  world.price('ETH', 1000)
  world.price('HBAR', 0.1)
  // ETH falls to 1000 at once. HBAR keeps its last price in this load, as one answer could be
  // wrong.
  const crashed = await load({ only, previous })
  // `crashed` is passed on, not `previous`: the lower price is accepted when it is told a second
  // time, and 100 HBAR count $10.
  const later = await load({ only, previous: crashed })
  world.price('ETH', 3000)
  expect(told(crashed)).toEqual(['robinhood 2 ETH $2000', 'hedera 100 HBAR $100, old price'])
  expect(told(later)).toEqual(['robinhood 2 ETH $2000', 'hedera 100 HBAR $10'])
})

test('a market that answers for a new coin alone takes no price from the others', async () => {
  const only = ['monad']
  const previous = await load({ only })
  await world.fund('monad', OWNER.evmAddress, '10', 'gMON')
  const { address: zelvar = '' } = row(previous, 'monad', 'ZELVAR')?.token ?? {}
  // Only requests that name ZELVAR fail, along with whatever else they ask for. A request for gMON
  // alone still gets its answer.
  const mends = ['dexscreener', 'geckoterminal'].map((market) =>
    world.fault(market, { on: zelvar, status: 429, times: Infinity }),
  )
  const later = await load({ only, previous })
  for (const mend of mends) mend()
  // WETH must keep its last price although the markets did answer something. gMON has no price set
  // in this file and counts as MON does: 10 at 0.05.
  expect(told(later)).toEqual(
    expect.arrayContaining(['monad 0.1 WETH $300, old price', 'monad 10 gMON $0.5']),
  )
})

test('what has just arrived is there although every node refuses for a moment', async () => {
  const only = ['optimism', 'solana']
  await world.fund('optimism', OWNER.evmAddress, '1')
  const previous = await load({ only })
  await world.fund('optimism', OWNER.evmAddress, '0.02', 'WETH')
  await world.fund('solana', OWNER.solanaAddress, '60', 'USDC')
  searchTokensAnew()
  let refusedUntil = 0
  const busy: Fetch = (url, init) => {
    // Only balance questions are refused; all other requests pass.
    if (!/eth_call|getTokenAccountsByOwner/.test(JSON.stringify(init?.body))) return world.fetch(url, init)
    // Set once, by the first balance question, so the half second starts when the nodes are needed
    // and not while the test prepares.
    refusedUntil ||= Date.now() + 500
    return Date.now() < refusedUntil
      ? Promise.resolve(new Response('', { status: 429 }))
      : world.fetch(url, init)
  }
  const paid = await load({ only, previous }, {}, busy)
  // 0.02 at 3000 is $60, and the 60 USDC add to the 25 paid at the start.
  expect(told(paid)).toEqual(expect.arrayContaining(['optimism 0.02 WETH $60', 'solana 85 USDC $85']))
  // Old amounts must not stand in here: the nodes recover in time, and the fresh balances are
  // expected.
  expect(paid.rows.filter(({ staleSince }) => staleSince)).toEqual([])
})

test('coins of a small network count whichever market is silent', async () => {
  await world.fund('gnosis', OWNER.evmAddress, '10', 'GNO')
  await world.fund('gnosis', OWNER.evmAddress, '1000', 'WXDAI')
  // "nobody" is the round without a silent market, to compare the other two with.
  for (const silent of ['nobody', 'dexscreener', 'geckoterminal']) {
    const mend = world.fault(silent, { status: 429, times: Infinity })
    // No `previous` is given, so the prices must come from the market that still answers. WXDAI
    // counts at the price of xDAI.
    expect(told(await load({ only: ['gnosis'] }))).toEqual(['gnosis 10 GNO $1300', 'gnosis 1000 WXDAI $1000'])
    mend()
  }
})

test('whichever answer is lost, money that is missing is on a network that is named', async () => {
  const only = ['monad', 'base', 'solana']
  // The same question to another node is the same.
  const keyOf = (url: unknown, init?: RequestInit) =>
    JSON.stringify(init?.body)?.replace(/\\"id\\":\d+/g, '') ?? String(url)
  // Every question of one undisturbed load, without the ids of its requests. A question without a
  // body is known by its URL.
  const asked = new Set<string>()
  const all = await load({ only }, {}, (url, init) => {
    asked.add(keyOf(url, init))
    return world.fetch(url, init)
  })
  const held = all.rows.filter(({ raw }) => raw > 0n)
  // Repeats the load with one question lost at whichever node it is put to. Gives the tokens that
  // are then missing although their network is neither among the errors nor among the unsearched.
  const hidden = async (lost: string) => {
    const fetch: Fetch = async (url, init) => {
      // Fails as fetch itself does when there is no connection, not with a status.
      if (keyOf(url, init) === lost) throw new TypeError('fetch failed')
      return world.fetch(url, init)
    }
    const read = await load({ only }, {}, fetch)
    const named = [...read.chainErrors.map(({ chainId }) => chainId), ...(read.unsearched ?? [])]
    return held
      .filter(({ chainId, token }) => !row(read, chainId, token.symbol)?.raw && !named.includes(chainId))
      .map(({ token }) => `${token.symbol} without ${lost}`)
  }
  // With few or no balances held, the check below would pass without proving anything.
  expect(held.length).toBeGreaterThan(7)
  // They can run side by side, since each has a fetch of its own and none changes the world.
  expect((await Promise.all([...asked].map(hidden))).flat()).toEqual([])
})

test('a coin that few know keeps its last price while nobody says what is on which side of its pool', async () => {
  const only = ['monad']
  await world.fund('monad', OWNER.evmAddress, '1000', 'COMET')
  const previous = await load({ only })
  const mend = world.fault('dexscreener', { status: 429, times: Infinity })
  // The second load runs while DexScreener refuses and has only `previous` to fall back on.
  const held = [row(previous, 'monad', 'COMET'), row(await load({ only, previous }), 'monad', 'COMET')]
  mend()
  const usd = held[0]?.usd
  // Makes sure there was a price at first; two missing ones would be equal as well.
  expect(usd).toBeGreaterThan(0.5)
  expect(held[1]).toMatchObject({ usd, priceStaleSince: previous.fetchedAt })
})
