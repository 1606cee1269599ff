import { zeroAddress } from 'viem'
import { expect, test } from 'vitest'

import { CHAINS } from '#core/chains/chains.ts'
import { PUBLISHED_TOKENS } from '#portfolio/testing/publishedTokens.ts'

import { tokensForChain } from './bundledTokens.ts'
import { copiesVerifiedTicker, tokenTrust } from './tokenTrust.ts'

const STRANGER = '0xe0E0e0e0E0e0E0E0e0E0E0E0E0e0e0e0E0E0e0e0'
const USDC = tokensForChain('monad').find(({ symbol }) => symbol === 'USDC')?.address ?? ''
const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

test.each([
  ['the real one, in any letter case', 'monad', USDC.toLowerCase(), 'USDC', 'known'],
  ['the coin of an added network', 'custom-7', 'native', 'FOO', 'known'],
  ['a share', 'monad', '0xc845b2894dBddd03858fd2D643B4eF725fE0849d', 'NVDAx', 'known'],
  ['a copy', 'monad', STRANGER, 'usdc', 'copy'],
  ['a copy with a Cyrillic letter', 'monad', STRANGER, 'USDС', 'copy'],
  ['a copy in Lisu letters', 'monad', STRANGER, '\ua4f4\ua4e2\ua4d3\ua4da', 'copy'],
  ['a copy with Armenian letters', 'ethereum', STRANGER, '\u054d\u054fDT', 'copy'],
  ['a copy with Tether’s sign', 'ethereum', STRANGER, 'USD₮', 'copy'],
  ['a coin that a plus tells from another', 'ethereum', STRANGER, 'ETH+', 'stranger'],
  ['a copy of a coin that is imitated everywhere', 'monad', STRANGER, 'SOL', 'copy'],
  ['dollars on a network that has none', 'blast', STRANGER, 'USDT', 'copy'],
  ['a copied share', 'monad', STRANGER, 'NVDAx', 'copy'],
  ['a word that is a share elsewhere', 'base', STRANGER, 'META', 'stranger'],
  ['a symbol that only another network’s list has', 'base', STRANGER, 'HONEY', 'stranger'],
  ['any other', 'monad', STRANGER, 'PEPE', 'stranger'],
  ['the coin, as its pools write it', 'monad', zeroAddress, 'MON', 'stranger'],
  ['wrapped, under the coin’s own name', 'solana', WRAPPED_SOL, 'SOL', 'stranger'],
  [
    'the coin’s own balance as a token',
    'arc',
    '0x3600000000000000000000000000000000000000',
    'USDC',
    'stranger',
  ],
] as const)('%s', (_, chainId, address, symbol, trust) => {
  expect(tokenTrust({ chainId, address, symbol })).toBe(trust)
})

test('no coin of a published list is called a copy, on any network', () => {
  const copies = PUBLISHED_TOKENS.filter((token) => copiesVerifiedTicker(token))
  expect(copies.map(({ chainId, symbol, address }) => `${chainId} ${symbol} ${address}`)).toEqual([])
  expect(new Set(PUBLISHED_TOKENS.map(({ chainId }) => chainId)).size).toBeGreaterThan(CHAINS.length / 2)
})
