import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { pause } from '#lib/pause.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { majorTokenFeed } from './majorTokens.ts'
import { DexScreenerPrices, GeckoTerminalPrices, LayeredPrices, type Quote } from './prices.ts'
import { getTokenChanges } from './tokenChanges.ts'
import { getTokenMeta } from './tokenMeta.ts'

beforeEach(() => void vi.useFakeTimers({ now: 1_800_000_000_000 }))
afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000

/** A market that tells this, and what it was asked. */
function market(answer: (url: string) => unknown) {
  const asked: string[] = []
  const fetch: typeof globalThis.fetch = async (url) => {
    asked.push(url as string)
    const told = answer(url as string)
    return told === undefined ? new Response('', { status: 500 }) : Response.json(told)
  }
  return { fetch, asked }
}

const pair = (
  base: string,
  quote: string,
  priceUsd: string,
  priceNative: string,
  usd: number,
  h24?: number,
) => ({
  chainId: 'base',
  baseToken: { address: base, symbol: `${base} in ${quote}`, name: '' },
  quoteToken: { address: quote, symbol: quote },
  priceUsd,
  priceNative,
  liquidity: { usd },
  priceChange: { h24 },
})

const [WETH, USDC] = ['WETH', 'USDC'].map(
  (wanted) => tokensForChain('base').find(({ symbol }) => symbol === wanted)?.address ?? '',
) as [string, string]
const COINS = [{ id: 'ethereum', current_price: 3000 }]
const telling = (pairs: readonly object[], coins: unknown = COINS) =>
  market((url) => (url.includes('coingecko') ? coins : pairs))

test('a token costs what its deepest pool says, on whichever side of it', async () => {
  const { fetch } = telling([
    pair('0xA', WETH, '2', '0.001', 600, 5),
    pair('0xa', USDC, '3', '3', 900, -7),
    pair('0xA', '0xFake', '50', '1', 9000, 80),
    pair(WETH, '0xB', '3000', '600', 700),
    pair('0xC', USDC, 'much', '1', 5000),
    { ...pair('0xA', WETH, '99', '1', 1e9), chainId: 'ethereum' },
  ])
  expect(Object.fromEntries(await new DexScreenerPrices(fetch).getPrices('base', ['0xA']))).toEqual({
    '0xa': 3,
    '0xb': 5,
    [WETH]: 3000,
  })
  expect(Object.fromEntries(await getTokenChanges('base', ['0xA'], fetch))).toEqual({ '0xa': -7 })
  expect((await getTokenMeta('base', ['0xA'], fetch)).get('0xa')?.symbol).toMatch(/^0xA in 0x42/)
})

/** A pool of $9,000 against ETH, whose holder could take out a tenth of one. */
const FULL_OF_ITSELF = {
  ...pair('0xA', WETH, '30', '0.01', 9000),
  liquidity: { usd: 9000, base: 290, quote: 0.1 },
}
const COIN_POOL = pair(WETH, USDC, '3000', '3000', 1e6)
const PAID_IN_ITSELF = [
  { ...pair('0xB', '0xA', '30', '1', 1e9), liquidity: { usd: 1e9, base: 1, quote: 1e9 } },
  pair('0xA', '0xB', '900', '30', 1e9),
  pair('0xA', USDC, '30', '30', 4000),
]
const PAID_IN_B = [pair('0xA', '0xB', '30', '10', 9000), pair('0xB', WETH, '3', '0.001', 8000)]

type Listed = Omit<ReturnType<typeof pair>, 'liquidity'> & { liquidity: object | null }

test.each<[string, Listed[], unknown, Partial<Quote> | undefined]>([
  ['an honest pool', [pair('0xA', WETH, '30', '0.01', 9000)], COINS, { price: 30, poolUsd: 9000 }],
  ['one that is full of the token itself', [FULL_OF_ITSELF], COINS, { price: 30, poolUsd: 600 }],
  [
    'a price that isn’t that of the coins in it',
    [pair('0xA', WETH, '1', '0.01', 9000)],
    COINS,
    { price: 30 },
  ],
  ['a small one', [pair('0xA', USDC, '30', '30', 499)], COINS, { price: 30, isBacked: 'no' }],
  [
    'a worthless coin on the other side',
    [pair('0xA', '0xB', '30', '1', 1e9)],
    COINS,
    { isBacked: 'unknown' },
  ],
  ['a launchpad’s curve', [{ ...pair('0xA', WETH, '30', '0.01', 0), liquidity: null }], COINS, { price: 30 }],
  [
    'a silent feed',
    [pair('0xA', WETH, '30', '0.01', 9000), COIN_POOL],
    undefined,
    { price: 30, poolUsd: 9000 },
  ],
  [
    'a silent feed, and the coin itself in the pool',
    [pair('0xA', `0x${'0'.repeat(40)}`, '30', '0.01', 9000), COIN_POOL],
    undefined,
    { price: 30, poolUsd: 9000 },
  ],
  [
    'a feed that is wrong',
    [pair('0xA', WETH, '30', '0.01', 9000), COIN_POOL],
    [{ id: 'ethereum', current_price: 30 }],
    { price: 30 },
  ],
  ['a coin that many pools are paid in', PAID_IN_B, COINS, { price: 30, poolUsd: 8000 }],
  ['such a coin, and a silent feed', [...PAID_IN_B, COIN_POOL], undefined, { price: 30, poolUsd: 8000 }],
  ['itself, by way of a worthless coin', PAID_IN_ITSELF, COINS, { price: 30, poolUsd: 4000 }],
])('what stands behind a price: %s', async (_, pairs, coins, expected) => {
  const { fetch } = market((url) =>
    url.includes('coingecko') ? coins : pairs.filter(({ baseToken }) => url.includes(baseToken.address)),
  )
  const quotes = await new DexScreenerPrices(fetch).getQuotes('base', ['0xA'])
  expect(quotes.get('0xa')).toMatchObject({ isBacked: 'yes', ...expected })
})

test('many tokens are asked for in portions, and one that fails loses only its own', async () => {
  const addresses = Array.from({ length: 70 }, (_, at) => `0x${at}`)
  const { fetch, asked } = market((url) =>
    url.includes('/0x0,')
      ? undefined
      : [pair(url.split('/').at(-1)?.split(',')[0] ?? '', USDC, '4', '4', 900)],
  )
  const prices = await new DexScreenerPrices(fetch).getPrices('base', addresses)
  expect([...prices.keys()]).toEqual(['0x30', '0x60'])
  expect(asked).toHaveLength(3)
})

test('a coin with many pools leaves none of the others out of an answer that has an end', async () => {
  const pools = [
    ...Array.from({ length: 40 }, (_, at) => pair('0xBig', USDC, '2', '2', 9000 + at)),
    pair('0xSmall', USDC, '3', '3', 900),
  ]
  const { fetch, asked } = market((url) =>
    pools.filter(({ baseToken }) => url.includes(baseToken.address)).slice(0, 30),
  )
  const prices = await new DexScreenerPrices(fetch).getPrices('base', ['0xBig', '0xSmall', '0xUnlisted'])
  expect(Object.fromEntries(prices)).toMatchObject({ '0xbig': 2, '0xsmall': 3 })
  expect(asked).toHaveLength(2)
})

/** As GeckoTerminal tells of pools. */
const inGecko = (pairs: readonly Listed[]) => ({
  data: [],
  included: pairs.map(({ baseToken, quoteToken, priceUsd, priceNative, liquidity }) => ({
    attributes: {
      address: '0xPool',
      base_token_price_usd: priceUsd,
      quote_token_price_usd: String(Number(priceUsd) / Number(priceNative)),
      reserve_in_usd: String((liquidity as { usd: number }).usd),
    },
    relationships: {
      base_token: { data: { id: `base_${baseToken.address}` } },
      quote_token: { data: { id: `base_${quoteToken.address}` } },
    },
  })),
})

const HONEST = [pair('0xA', USDC, '2', '2', 9000)]
const EMPTIED = [pair('0xA', USDC, '2', '2', 3)]
const IN_WETH = [pair('0xA', WETH, '2', '0.001', 9000)]
const OF_ITS_OWN = [pair('0xA', '0xB', '2', '2', 9000), pair('0xB', USDC, '1', '1', 9000)]

type Told = Listed[] | undefined

test.each<[string, first: Told, second: Told, expected: number | string | undefined]>([
  ['one knows a price', HONEST, undefined, 2],
  ['the first is silent', undefined, HONEST, 2],
  ['the first is silent, and it is paid in a coin that others tell', undefined, OF_ITS_OWN, 2],
  ['the first doesn’t list it', [], HONEST, 2],
  ['its pool was emptied', EMPTIED, undefined, 'no'],
  ['its pool was emptied, and the other is late to know', EMPTIED, HONEST, 'no'],
  ['the first is silent, and its pool was emptied', undefined, EMPTIED, 'no'],
  ['it is traded against a worthless coin', [pair('0xA', '0xB', '2', '2', 9000)], HONEST, 'old'],
  ['nobody lists it any more', [], [], undefined],
  ['one doesn’t list it, and the other is silent', [], undefined, 'old'],
  ['both are silent', undefined, undefined, 'old'],
  ['nobody tells what it is paid in', IN_WETH, undefined, 'old'],
  [
    'its small pool is known, and not what its large one is paid in',
    [...EMPTIED, ...IN_WETH],
    undefined,
    'old',
  ],
])(
  'an old price is replaced by an answer, and by no silence: %s',
  async (_, dexScreener, geckoTerminal, expected) => {
    let told: readonly Told[] = [[pair('0xA', USDC, '5', '5', 9000)]]
    const { fetch } = market((url) => {
      const [dex, gecko] = told
      if (url.includes('coingecko')) return undefined
      if (url.includes('geckoterminal')) return gecko && inGecko(gecko)
      return /0xA|0xB/.test(url) ? dex : undefined
    })
    const prices = new LayeredPrices([new DexScreenerPrices(fetch), new GeckoTerminalPrices(fetch)])
    await prices.getQuotes('base', ['0xA'])
    vi.advanceTimersByTime(3 * MINUTE)
    told = [dexScreener, geckoTerminal]
    const quote = (await prices.getQuotes('base', ['0xA'])).get('0xa')
    const price = quote?.price === 5 ? 'old' : quote?.price
    expect(quote?.isBacked === 'no' ? 'no' : price).toBe(expected)
  },
)

test('a network without a name is not asked about', async () => {
  const { fetch, asked } = market(() => [])
  const source = new GeckoTerminalPrices(fetch)
  const told = [await source.getQuotes('stable', ['0xA']), await source.getQuotes('base', [])]
  expect([told.flatMap((quotes) => [...quotes]), asked]).toEqual([[], []])
})

test('a price is remembered for two minutes, and for ten when nobody answers', async () => {
  let price: number | undefined = 1
  const asked: string[] = []
  const source = (name: string, knows: string) => ({
    getPrices: async (_: string, addresses: readonly string[]) => {
      asked.push(`${name} ${addresses.join()}`)
      return new Map(price !== undefined && addresses.includes(knows) ? [[knows.toLowerCase(), price]] : [])
    },
  })
  const prices = new LayeredPrices([source('first', '0xA'), source('second', '0xB')])
  const read = async () => Object.fromEntries(await prices.getPrices('base', ['0xA', '0xB']))

  expect(await read()).toEqual({ '0xa': 1, '0xb': 1 })
  price = 2
  vi.advanceTimersByTime(2 * MINUTE - 1)
  expect(await read()).toEqual({ '0xa': 1, '0xb': 1 })
  vi.advanceTimersByTime(1)
  expect(await read()).toEqual({ '0xa': 2, '0xb': 2 })
  price = undefined
  vi.advanceTimersByTime(10 * MINUTE - 1)
  expect(await read()).toEqual({ '0xa': 2, '0xb': 2 })
  vi.advanceTimersByTime(1)
  expect(await read()).toEqual({})
  expect(asked.slice(0, 4)).toEqual(['first 0xA,0xB', 'second 0xB', 'first 0xA,0xB', 'second 0xB'])
})

const silent = { getPrices: () => new Promise<never>(() => undefined) }
const after = (ms: number, ...known: readonly [string, number][]) => ({
  getPrices: async () => {
    if (ms > 0) await pause(ms)
    return new Map(known)
  },
})

test.each([
  ['is silent leaves time for the next one', [silent, after(0, ['0xa', 1])], 4000, { '0xa': 1 }],
  [
    'is slow is heard beside the next one',
    [after(5000, ['0xa', 1], ['0xb', 2]), after(2000, ['0xa', 1])],
    6000,
    { '0xa': 1, '0xb': 2 },
  ],
  [
    'is silent doesn’t silence those that are asked with it',
    [new LayeredPrices([silent, after(1000, ['0xa', 1])]), after(0)],
    5000,
    { '0xa': 1 },
  ],
])('a source that %s', async (_, sources, ms, known) => {
  let told: Map<string, number> | undefined
  void new LayeredPrices(sources).getPrices('base', ['0xA', '0xB']).then((prices) => (told = prices))
  await vi.advanceTimersByTimeAsync(ms)
  expect(Object.fromEntries(told ?? [])).toEqual(known)
})

test('large coins are asked for once for all who need them, also while the service is slow or refuses', async () => {
  const answers = [pause(3000).then(() => COINS), Promise.resolve(undefined)]
  let asked = 0
  const feed = majorTokenFeed()
  const read = async () => {
    const told = feed(async () => Response.json(await answers[asked++]))
    await vi.advanceTimersByTimeAsync(1000)
    return told
  }
  const early = [read(), read(), read()]
  await vi.advanceTimersByTimeAsync(3000)
  expect((await Promise.all(early)).map((majors) => majors.get('ETH')?.price)).toEqual([3000, 3000, 3000])
  vi.advanceTimersByTime(MINUTE)
  for (const majors of [await read(), await read()]) expect(majors.get('ETH')?.price).toBe(3000)
  expect(asked).toBe(2)
})

test('large coins are asked for once a minute, and what was said last holds for a quarter of an hour', async () => {
  let coin: object | undefined = {
    id: 'ethereum',
    current_price: 3000,
    price_change_percentage_24h: null,
    price_change_percentage_7d_in_currency: 4,
    sparkline_in_7d: { price: [1, 2] },
  }
  const { fetch, asked } = market(() => coin && [coin, { id: 'solana', current_price: 0 }])
  const feed = majorTokenFeed()
  const weth = { price: 3000, change24h: null, change7d: 4, change30d: null, spark: [1, 2] }
  const read = async () => Object.fromEntries(await feed(fetch))
  expect(await read()).toEqual({ ETH: weth, WETH: weth })
  vi.advanceTimersByTime(MINUTE - 1)
  await read()
  expect(asked).toHaveLength(1)
  coin = undefined
  vi.advanceTimersByTime(10 * MINUTE)
  expect(await read()).toEqual({ ETH: weth, WETH: weth })
  expect(asked).toHaveLength(2)
  vi.advanceTimersByTime(5 * MINUTE)
  expect(await read()).toEqual({})
})
