import { readFileSync } from 'node:fs'

import { expect, test } from 'vitest'

import { LOCALES } from '#app/i18n/defineDictionary.ts'
import { CHAINS } from '#core/chains/chains.ts'
import { FEE_BPS } from '#core/chains/fees.ts'
import { COSMOS_CHAINS } from '#core/chains/cosmos/cosmosChains.ts'
import { UTXO_COINS } from '#chains/utxo/utxoCoins.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { receiveEntries } from '#send/receive/receiveEntries.ts'
import { defaultProviders } from '#swap/providers/defaultProviders.ts'

test('the figures of the pitch are those of the code', () => {
  const withEveryAddress = new Proxy(
    {},
    { get: (_, field, all) => (field === 'cosmosAddresses' ? all : 'address') },
  ) as WalletAccount
  const addresses = receiveEntries(withEveryAddress, 'address', 'classic', (() => '') as never).map(
    ({ id }) => id,
  )
  const evm = CHAINS.filter(({ kind, testnet }) => kind === 'evm' && !testnet).length
  const cosmos = COSMOS_CHAINS.length
  const utxo = Object.keys(UTXO_COINS).length
  // The EVM networks have one address for all of them, and Hedera's is the same.
  const others = addresses.length - 2 - cosmos - utxo
  const page = readFileSync('pages/pitch.html', 'utf8')
  const told = Object.fromEntries(
    [...page.matchAll(/data-of="(\w+)"[^>]*>\s*([\d.]+)/g)].map(([, of = '', figure]) => [
      of,
      Number(figure),
    ]),
  )
  expect(told).toEqual({
    networks: evm + cosmos + utxo + others,
    providers: defaultProviders().length,
    languages: LOCALES.length,
    evm,
    cosmos,
    utxo,
    others,
    fee: FEE_BPS / 100,
  })
})
