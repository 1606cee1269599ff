import { expect, test } from 'vitest'

import { tokensForChain } from './bundledTokens.ts'
import { tokenTrust } from './tokenTrust.ts'

const STRANGER = '0xe0E0e0e0E0e0E0E0e0E0E0E0e0e0e0E0E0e0e0e0'
const USDC = tokensForChain('monad').find(({ symbol }) => symbol === 'USDC')?.address ?? ''
const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

test.each([
  ['the real one, in any letter case', 'monad', USDC.toLowerCase(), 'USDC', 'known'],
  ['the coin of an added network', 'custom-7', 'native', 'FOO', 'known'],
  ['a share', 'monad', '0xc845b2894dBddd03858fd2D643B4eF725fE0849d', 'NVDAx', 'known'],
  ['a copy', 'monad', STRANGER, 'usdc', 'copy'],
  ['a copy with a Cyrillic letter', 'monad', STRANGER, 'USDС', 'copy'],
  ['a copy of another network’s coin', 'monad', STRANGER, 'SOL', 'copy'],
  ['a copied share', 'monad', STRANGER, 'NVDAx', 'copy'],
  ['a word that is a share elsewhere', 'base', STRANGER, 'META', 'stranger'],
  ['any other', 'monad', STRANGER, 'PEPE', 'stranger'],
  ['wrapped, under the coin’s own name', 'solana', WRAPPED_SOL, 'SOL', 'stranger'],
] as const)('%s', (_, chainId, address, symbol, trust) => {
  expect(tokenTrust({ chainId, address, symbol })).toBe(trust)
})
