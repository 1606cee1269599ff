import { expect, test } from 'vitest'

import { scanToken } from './scanToken.ts'

const TOKEN = '0xAbCdEf0000000000000000000000000000000001'
const NOW = Date.UTC(2026, 5, 1)
const DAY = 86_400_000

const DOLLAR = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'

const pair = (usd: number, more: object = {}) => ({
  chainId: 'base',
  baseToken: { address: TOKEN.toLowerCase(), symbol: 'ONE' },
  quoteToken: { address: DOLLAR, symbol: 'USDC' },
  priceUsd: '2',
  priceNative: '2',
  liquidity: { usd },
  ...more,
})
const trades = (buys: number, sells: number) => ({ txns: { h24: { buys, sells } } })
const ofAge = (days: number) => ({ pairCreatedAt: NOW - days * DAY })
const known = { volume: { h24: 1_000 }, info: { websites: [{}] } }
const dollars = (usd: number) => `$${usd.toLocaleString()}`

function service(pairs: readonly object[]) {
  const asked: string[] = []
  const fetch = async (url: unknown) => {
    asked.push(String(url))
    return String(url).includes('dexscreener') ? Response.json({ pairs }) : new Response('', { status: 404 })
  }
  return { asked, fetch }
}

test.each([
  [
    pair(9_999, { ...ofAge(2), volume: { h24: 500 }, ...trades(40, 130) }),
    [
      'bad Very low liquidity (<$10k) — high slippage / rug risk',
      'warn Thin 24h volume',
      'warn No socials or website listed',
      'warn Sells heavily outpacing buys (24h)',
    ],
  ],
  [
    pair(49_999.9, { ...known, ...ofAge(0.9), ...trades(10, 30) }),
    ['warn Low liquidity (<$50k)', 'warn Brand new (<24h old)', `good 24h vol ${dollars(1_000)}`],
  ],
  [
    pair(50_000, { ...known, ...ofAge(30.2) }),
    [`good Liquidity ${dollars(50_000)}`, 'good 30 days old', `good 24h vol ${dollars(1_000)}`],
  ],
  [
    pair(80_000, { ...known, ...ofAge(2), ...trades(412, 0) }),
    [
      `good Liquidity ${dollars(80_000)}`,
      `good 24h vol ${dollars(1_000)}`,
      'bad Bought again and again, never sold (24h)',
    ],
  ],
  [
    pair(10_000, { ...known, ...ofAge(30) }),
    ['warn Low liquidity (<$50k)', `good 24h vol ${dollars(1_000)}`],
  ],
])('the flags of pool %#', async (pool, expected) => {
  const scan = await scanToken(TOKEN, NOW, service([pool]).fetch)
  expect(scan?.flags.map(({ level, label }) => `${level} ${label}`)).toEqual(expected)
})

test('the deepest pool of the token itself counts, on the network that the caller names', async () => {
  const { fetch } = service([
    pair(10),
    pair(20, { chainId: 'bsc', quoteToken: { address: '0x55d398326f99059fF775485246999027B3197955' } }),
    pair(30, { chainId: 'unheard-of' }),
    pair(40, { baseToken: { address: '0x02' } }),
  ])
  expect(await scanToken(TOKEN, NOW, fetch)).toMatchObject({
    chainId: 'bnb',
    address: TOKEN,
    liquidityUsd: 20,
  })
  expect(await scanToken(TOKEN, NOW, fetch, 'base')).toMatchObject({ chainId: 'base', liquidityUsd: 10 })
  expect(await scanToken(TOKEN, NOW, fetch, 'arbitrum')).toBeNull()
})

test.each([
  [TOKEN, 2],
  ['token.near', 1],
  ['../../search', 1],
])('%s without a pool costs %i requests and is unknown', async (address, count) => {
  const { asked, fetch } = service([pair(30, { baseToken: { address: '0x02' } })])
  expect(await scanToken(address, NOW, fetch)).toBeNull()
  expect(asked).toHaveLength(count)
  expect(new URL(asked[0] ?? '').pathname).toContain('/latest/dex/tokens/')
})
