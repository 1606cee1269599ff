import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'

import { entryNamed, receiveEntries } from './receiveEntries.ts'
import { receiveT } from './texts.ts'

const account = {
  algorandAddress: 'PERA',
  algorandClassicAddress: 'CLASSIC',
  cosmosAddresses: {},
} as unknown as WalletAccount
const stolen = { symbol: 'ALGO', name: 'Algorand', rekeyed: true } as unknown as ExternalHolding

test.each([
  ['pera', [], ['PERA']],
  ['pera', [stolen], []],
  ['classic', [stolen], ['CLASSIC']],
] as const)(
  'the %s address on Algorand is offered unless another key controls it',
  (type, holdings, offered) => {
    const entries = receiveEntries(account, '', type, receiveT, holdings)
    expect(entries.filter(({ id }) => id === 'algorand').map(({ address }) => address)).toEqual(offered)
  },
)

test.each([
  ['BNB Chain', 'monad'],
  ['Base', 'monad'],
  ['BTC', 'bitcoin'],
  ['Cardano', undefined],
])('the address for %s is that of %s', (network, id) => {
  const all = { ...account, evmAddress: '0x1', bitcoinAddress: 'bc1' }
  expect(entryNamed(receiveEntries(all, '', 'pera', receiveT, []), network)?.id).toBe(id)
})
