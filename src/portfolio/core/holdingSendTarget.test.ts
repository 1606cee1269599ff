import { expect, test } from 'vitest'

import type { ExternalHolding } from './externalHolding.ts'
import { holdingSendTarget } from './holdingSendTarget.ts'

const SUI_TOKEN = { chain: 'sui', identifier: '0xa::b::C', decimals: 8 } as const

test.each<[string, Partial<ExternalHolding>, object | undefined]>([
  ['BTC', {}, { kind: 'utxo', coin: 'bitcoin' }],
  ['XMR', {}, { kind: 'xmr' }],
  ['BTC', { stale: true }, undefined],
  ['BTC', { amount: 0 }, undefined],
  ['BTC', { amount: null }, undefined],
  [
    'BTC',
    { swapToken: SUI_TOKEN },
    { kind: 'sui', coin: { coinType: '0xa::b::C', symbol: 'BTC', decimals: 8 } },
  ],
  ['TON', { swapToken: { ...SUI_TOKEN, chain: 'aptos' } }, undefined],
  ['NIGHT', {}, undefined],
  ['ALGO', { name: 'Algorand' }, { kind: 'algorand', assetId: '0' }],
  ['ALGO', {}, undefined],
  ['ALGO', { name: 'Algorand', rekeyed: true }, undefined],
  [
    'ALGO',
    { algorandAsset: { assetId: '0', decimals: 6, risky: false, accountType: 'classic' } },
    { kind: 'algorand', accountType: 'classic' },
  ],
  [
    'USDT',
    { tronToken: { contract: 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t', decimals: 6 } },
    { accountChainKind: 'tron', tronToken: { contract: 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t' } },
  ],
  ['USDT', { tronToken: { contract: 'TXYZ', decimals: 6 } }, undefined],
  ['ATOM', { cosmosChainId: 'cosmoshub' }, { kind: 'cosmos', chainId: 'cosmoshub' }],
])('%s with %j opens %j', (symbol, fields, target) => {
  const found = holdingSendTarget({
    symbol,
    name: 'A coin',
    amount: 2,
    usd: null,
    change24h: null,
    ...fields,
  })
  expect({ found }).toMatchObject({ found: target })
})
