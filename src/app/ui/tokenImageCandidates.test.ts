/*
 * Pins down which picture addresses a token gets and in what order, since the first entry is the
 * preferred one. The table covers what decides the list: the network, the form of the address, and
 * how far the symbol can be relied on. Expected addresses are built from the same configured bases
 * that the code reads, so only the paths are fixed here.
 */
import { expect, test } from 'vitest'

import { pictures } from '#config/deployment/pictures.ts'

import { tokenImageCandidates, type TokenPicture } from './tokenImageCandidates.ts'

const { trustWallet, dexScreener, coinCap } = pictures
/**
 * All lower case on purpose: the Trust Wallet path must come out in mixed-case checksum form,
 * while the DexScreener path keeps lower case.
 */
const usdc = '0xaf88d065e77c8cc2239327c5edb3a432268e5831'

test.each<[string, TokenPicture, string[]]>([
  [
    'a token where both stores know the network',
    { symbol: 'USDC.e', chainId: 'arbitrum', address: usdc, trust: 'verified' },
    [
      `${trustWallet}/arbitrum/assets/0xaf88d065e77c8cC2239327C5EDb3A432268e5831/logo.png`,
      `${dexScreener}/ds-data/tokens/arbitrum/${usdc}.png`,
      `${coinCap}/assets/icons/usdce@2x.png`,
    ],
  ],
  [
    'a token on a network with another name there',
    { symbol: 'WSEI', chainId: 'sei', address: usdc, trust: 'verified' },
    [`${dexScreener}/ds-data/tokens/seiv2/${usdc}.png`, `${coinCap}/assets/icons/sei@2x.png`],
  ],
  [
    'a Solana token, its address as it is',
    { symbol: 'BONK', chainId: 'solana', address: 'DezX', trust: 'verified' },
    [
      `${dexScreener}/ds-data/tokens/solana/DezX.png`,
      `${trustWallet}/solana/assets/DezX/logo.png`,
      `${coinCap}/assets/icons/bonk@2x.png`,
    ],
  ],
  [
    'a token that only its symbol leads to',
    { symbol: 'wNEAR', chainId: 'near', address: 'wrap.near', trust: 'verified' },
    [`${coinCap}/assets/icons/wnear@2x.png`],
  ],
  [
    'a coin',
    { symbol: 'BNB', chainId: 'opbnb', address: 'native' },
    [`${trustWallet}/smartchain/info/logo.png`, `${coinCap}/assets/icons/bnb@2x.png`],
  ],
  ['a stranger, never by its symbol', { symbol: 'ALGO', chainId: 'near', address: 'algo.near' }, []],
  [
    'a lookalike, not even by its own picture',
    {
      symbol: 'USDC',
      chainId: 'sei',
      address: usdc,
      imageUrl: 'https://a.example/usdc.png',
      trust: 'lookalike',
    },
    [],
  ],
  ['nothing to go by', { symbol: '?' }, []],
])('%s', (_name, token, paths) => {
  // `toEqual` on the whole array also fails on a wrong order or an extra candidate.
  expect(tokenImageCandidates(token)).toEqual(paths)
})

// Without an address this counts as a coin, so the symbol may be used even though `trust` is
// unset; without a chain id there is no network logo in between.
test('the picture that the source names comes first, then the one the app carries', () => {
  expect(tokenImageCandidates({ symbol: 'algo', imageUrl: 'https://a.example/x.png' })).toEqual([
    'https://a.example/x.png',
    '/icons/algorand.png',
    `${coinCap}/assets/icons/algo@2x.png`,
  ])
})
