import { expect, test } from 'vitest'

import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import { BUNDLED_TOKENS } from './bundledTokens.ts'
import type { ExternalHolding } from './externalHolding.ts'
import { groupPortfolio, type GroupedPortfolio } from './groupPortfolio.ts'
import type { Portfolio, PortfolioRow } from './portfolio.ts'

const known = (chainId: string, symbol: string) =>
  BUNDLED_TOKENS.find((token) => token.chainId === chainId && token.symbol === symbol)?.address ?? ''

function row(
  chainId: string,
  symbol: string,
  usd: number | null,
  {
    address = '0xe0E0e0e0E0e0E0E0e0E0E0E0e0e0e0E0E0e0e0e0',
    ...more
  }: { address?: string } & Partial<PortfolioRow> = {},
): PortfolioRow {
  const token = { chainId, address, symbol, decimals: 18 }
  const none = { change24h: null, change7d: null, change30d: null, spark: null, acquired: false }
  return { chainId, chainName: chainId, token, raw: 1n, ui: 2, usd, ...none, ...more }
}

const portfolio = (rows: PortfolioRow[]) => ({ rows }) as unknown as Portfolio
const names = ({ cash, earning, crypto, memes }: GroupedPortfolio) =>
  Object.entries({ cash, earning, crypto, memes }).flatMap(([kind, groups]) =>
    groups.map(({ symbol }) => `${kind} ${symbol}`),
  )

test.each([
  ['a coin', row('monad', 'MON', 3, { address: 'native' }), ['crypto MON']],
  [
    'a known dollar',
    row('monad', 'USDC', 3, { address: known('monad', 'USDC').toLowerCase() }),
    ['cash USDC'],
  ],
  ['a stranger that calls itself a dollar', row('monad', 'USDC', 3), ['memes USDC']],
  ['a worthless stranger', row('monad', 'USDC', 0.49), []],
  ['one that was bought here', row('monad', 'PEPE', null, { acquired: true }), ['memes PEPE']],
  ['test money', row('arc-testnet', 'USDC', 0, { address: 'native' }), []],
  [
    'the coin of a network that the person added',
    row('custom-7', 'USDC', null, { address: 'native' }),
    ['crypto USDC'],
  ],
  ['a coin that is used up', row('monad', 'MON', 0, { address: 'native', ui: 0, raw: 0n }), []],
])('%s has its place', (_, holding, place) => {
  expect(names(groupPortfolio(portfolio([holding])))).toEqual(place)
})

test('one coin on several networks is one line, weighed by what each is worth', () => {
  const eth = { address: 'native' }
  const { crypto, cryptoUsd } = groupPortfolio(
    portfolio([
      row('base', 'ETH', 100, { ...eth, change24h: 10 }),
      row('ethereum', 'ETH', 300, { ...eth, change24h: 2 }),
      row('arbitrum', 'ETH', 50, eth),
      row('optimism', 'ETH', null, eth),
      row('custom-7', 'ETH', null, eth),
      row('monad', 'MON', 900, eth),
    ]),
  )
  expect(crypto.map(({ symbol, usd }) => [symbol, usd])).toEqual([
    ['MON', 900],
    ['ETH', 450],
    ['ETH', 0],
  ])
  expect(crypto[1]).toMatchObject({
    amount: 8,
    change24h: 4,
    chains: ['ethereum', 'base', 'arbitrum', 'optimism'],
  })
  expect(cryptoUsd).toBe(1350)
})

test('other chains join in, except what has a place of its own or may be a trap', () => {
  const holding = (symbol: string, more: Partial<ExternalHolding> = {}): ExternalHolding => ({
    symbol,
    name: symbol,
    amount: 1,
    usd: 5,
    change24h: null,
    ...more,
  })
  const near = { contractId: 'usdc.near', decimals: 6 }
  const groups = groupPortfolio(undefined, [
    holding('BTC'),
    holding('USDT', { tronToken: { contract: 'T', decimals: 6 } }),
    holding('USDC', { nearToken: near, src: 'near-extra' }),
    holding('USDC', { nearToken: near, nearUnverified: true }),
    holding('USDC.e', { starknetToken: STARKNET_TOKENS.USDCE }),
    holding('DAI', { starknetToken: { address: '0xda1', decimals: 18 } }),
    holding('XMR'),
    holding('ZEC', { nearToken: { ...near, contractId: 'zec.near' } }),
    holding('QTC'),
    holding('DOGE', { amount: null }),
  ])
  expect(names(groups)).toEqual([
    'cash USDT',
    'cash USDC.e',
    'crypto BTC',
    'crypto USDC',
    'crypto DAI',
    'crypto ZEC',
  ])
})
