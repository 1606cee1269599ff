import { getAddress } from 'viem'
import { expect, test } from 'vitest'

import { CHAINS } from '#core/chains/chains.ts'
import { PUBLISHED_TOKENS } from '#portfolio/testing/publishedTokens.ts'

import { BUNDLED_TOKENS, tokensForChain } from './bundledTokens.ts'
import { applyStablecoinFallback } from './stablecoins.ts'

/** The same tokens under another name. */
const PUBLISHED_AS: Readonly<Record<string, string>> = {
  'monad USDT0': 'USDT',
  'arbitrum USDT': 'USDT0',
  'worldchain USDC': 'USDC.e',
}

/** Given by their makers or networks, and Tether on Base by the list of Optimism's bridges; the lists here don't have them yet. */
const UNLISTED = [
  'monad AUSD',
  'monad ZELVAR',
  'monad aprMON',
  'monad gMON',
  'monad shMON',
  // INF and wstETH are the addresses that staking buys, and not confirmed by a second source.
  'solana INF',
  'base USDT',
  'arbitrum wstETH',
  'berachain USDe',
  'sei USDC.n',
  'plume pUSD',
  'hedera WHBAR',
  'hedera USDC',
]

test('every address stands in a published list, under the same name and with the same decimals', () => {
  const doubtful = BUNDLED_TOKENS.filter(({ address }) => address !== 'native').filter((token) => {
    const name = PUBLISHED_AS[`${token.chainId} ${token.symbol}`] ?? token.symbol
    return !PUBLISHED_TOKENS.some(
      (one) =>
        one.chainId === token.chainId &&
        one.address.toLowerCase() === token.address.toLowerCase() &&
        one.decimals === token.decimals &&
        one.symbol.toUpperCase() === name.toUpperCase(),
    )
  })
  expect(doubtful.map(({ chainId, symbol }) => `${chainId} ${symbol}`)).toEqual(UNLISTED)
})

test('every network has its coin first, and addresses carry their checksum', () => {
  for (const { id, gasToken } of CHAINS)
    expect(tokensForChain(id)[0]).toMatchObject({ chainId: id, address: 'native', ...gasToken })
  const evm = BUNDLED_TOKENS.map(({ address }) => address).filter((address) => address.startsWith('0x'))
  expect(evm.filter((address) => getAddress(address) !== address)).toEqual([])
})

test('a known dollar without a price is a dollar, and one with a price keeps it', () => {
  const prices = new Map([['0x833589fcd6edb6e08f4c7c32d4f71b54bda02913', 0.97]])
  for (const id of ['base', 'arc', 'berachain']) applyStablecoinFallback(prices, tokensForChain(id))
  const [usdc, usdt, dai] = tokensForChain('base').slice(1)
  expect([usdc, usdt, dai].map((token) => prices.get(token?.address.toLowerCase() ?? ''))).toEqual([
    0.97, 1, 1,
  ])
  expect(prices.get('native')).toBe(1)
  expect(prices.size).toBe(6)
})
