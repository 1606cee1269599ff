import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'

import { holdingAddress } from './holdingAddress.ts'
import { holdingOffers } from './holdingOffers.ts'

const row = (symbol: string, more: Partial<ExternalHolding> = {}): ExternalHolding => ({
  symbol,
  name: symbol,
  amount: 5,
  usd: 1,
  change24h: null,
  ...more,
})
const onSui = { swapToken: { chain: 'sui', identifier: '0xbad::coin::COIN', decimals: 9 } } as const
const owl = { nearToken: { contractId: 'owl.near', decimals: 18 } }

test.each([
  [row('OSMO', { cosmosChainId: 'osmosis' }), { swapChain: 'osmosis', canSwap: true }],
  [row('ATOM', { cosmosChainId: 'cosmoshub' }), { canSwap: false }],
  [row('TON', { amount: 0 }), { swapChain: 'ton', canSwap: false }],
  [row('SUI', onSui), { canSwap: false }],
  [row('NEAR'), { swapChain: 'near', canSwap: true, canStake: true, canBuy: false }],
  [row('NEAR', { stale: true }), { isNear: true, canSwap: false, canStake: false }],
  [row('NEAR', { tronToken: { contract: 'T', decimals: 6 } }), { isNear: false, canSwap: false }],
  [row('Owl', owl), { canSwap: true, canBuy: true, pinKey: 'OWL' }],
  [
    row('Owl', { ...owl, src: 'near-extra', nearUnverified: true }),
    { canSwap: false, canBuy: false, pinKey: 'OWL·OWL.NEAR' },
  ],
])('what %j offers', (holding, offers) => {
  expect(holdingOffers(holding)).toMatchObject(offers)
})

test.each([
  [row('BTC'), 'bitcoin'],
  [row('BTC', onSui), 'sui'],
  [row('BTC', { starknetToken: { address: '0x1', decimals: 8 } }), 'starknet'],
  [row('USDC', { swapToken: { chain: 'osmosis', identifier: 'ibc/D1', decimals: 6 } }), 'osmosis'],
  [row('TIA', { cosmosChainId: 'celestia' }), ''],
])('%j is received on its own chain', (holding, address) => {
  const account: Partial<WalletAccount> = {
    bitcoinAddress: 'bitcoin',
    suiAddress: 'sui',
    starknetAddress: 'starknet',
    cosmosAddresses: { osmosis: 'osmosis' },
  }
  expect(holdingAddress(holding, account as WalletAccount)).toBe(address)
})
