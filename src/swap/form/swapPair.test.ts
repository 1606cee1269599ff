import { expect, test } from 'vitest'

import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'

import { NEAR, QTC, STRK, intentsCoinHits, intentsHolding, isIntentsPair } from './intentsCoins.ts'
import { type Prefill, initialPair, swapSourceRows } from './swapPair.ts'

/** "USDC base"; a symbol that isn't curated there is a stranger's token. */
function token(name: string): PortfolioToken {
  const [symbol = '', chainId = ''] = name.split(' ')
  const stranger = { chainId, symbol, address: `0x${symbol}`, decimals: 18 }
  return tokensForChain(chainId).find((one) => one.symbol === symbol) ?? stranger
}

function row(name: string, usd: number | null, more: Partial<PortfolioRow> = {}): PortfolioRow {
  return { chainId: token(name).chainId, token: token(name), raw: 1n, ui: 1, usd, ...more } as PortfolioRow
}

const nameOf = ({ symbol, chainId }: PortfolioToken) => `${symbol} ${chainId}`

test('fake dollars and strangers’ dust are not offered to spend', () => {
  const rows = [
    row('MON monad', null),
    row('USDC base', 900, { token: { ...token('USDC base'), address: '0xfake' } }),
    row('SPAM base', 0.49),
    row('MEME base', 0.5),
    row('MINE base', null, { acquired: true }),
    row('ETH base', 0, { raw: 0n }),
    row('SOL solana', 40),
  ]
  expect(swapSourceRows(rows).map((one) => one.token.symbol)).toEqual(['SOL', 'MEME', 'MON', 'MINE'])
})

test.each<[string, PortfolioRow[], Prefill, string, string]>([
  ['nothing held', [], {}, 'MON monad', 'USDC monad'],
  ['home base first', [row('ETH base', 90), row('USDC monad', 5)], {}, 'USDC monad', 'MON monad'],
  ['but not its dust', [row('USDC base', 267), row('USDC monad', 0.07)], {}, 'USDC base', 'USDC monad'],
  ['a symbol on the paying network', [row('ETH base', 9)], { initialTo: ' usdc ' }, 'ETH base', 'USDC base'],
  ['never the paying coin', [row('USDC base', 9)], { initialTo: 'USDC' }, 'USDC base', 'USDC monad'],
  [
    'a held symbol',
    [row('MON monad', 9), row('MEME base', 1)],
    { initialTo: 'meme' },
    'MON monad',
    'MEME base',
  ],
  [
    'a given coin',
    [row('MON monad', 9), row('SOL solana', 1)],
    { initialToToken: token('MON monad') },
    'SOL solana',
    'MON monad',
  ],
  [
    'a given coin, which is paid on its own network',
    [row('SOL solana', 9), row('USDC monad', 1)],
    { initialToToken: token('MON monad') },
    'USDC monad',
    'MON monad',
  ],
])('the first pair: %s', (_, rows, prefill, from, to) => {
  const pair = initialPair(rows, 'monad', prefill)
  expect([nameOf(pair.from), nameOf(pair.to)]).toEqual([from, to])
})

test('NEAR, Quantus and Starknet are found by their words and go through intents', () => {
  expect(['pq', 'Near p', 'stark', 'q'].map(intentsCoinHits)).toEqual([[QTC], [NEAR], [STRK], []])
  const others = [NEAR.token, QTC.token, STRK.token, token('SOL solana')]
  expect(others.map((to) => isIntentsPair(token('MON monad'), to))).toEqual([true, true, true, false])
  expect(isIntentsPair(STRK.token, token('ETH starknet'))).toBe(false)
})

test('a NEAR token that calls itself NEAR is not the coin’s balance', () => {
  const coin = { symbol: 'NEAR', name: '', amount: 2, raw: 2n, usd: null, change24h: null }
  const copy = { ...coin, raw: 99n, nearToken: { contractId: 'fake.near', decimals: 0 } }
  expect(intentsHolding(NEAR, [copy, coin])?.raw).toBe(2n)
  expect(intentsHolding(NEAR, [{ ...coin, stale: true }])).toBeUndefined()
})
