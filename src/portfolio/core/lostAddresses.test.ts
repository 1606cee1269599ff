import { base58 } from '@scure/base'
import { expect, test } from 'vitest'

import { algorandAddressFromPublicKey } from '#core/chains/algorand/algorandAddress.ts'
import { moneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { quantusAddress } from '#core/chains/quantus/quantusAddress.ts'
import { stellarAddress } from '#core/chains/stellar/stellarAddress.ts'
import { tonAddress } from '#core/chains/ton/tonAddress.ts'
import { tronAddress } from '#core/chains/tron/tronAddress.ts'
import { cashAddr } from '#core/chains/utxo/cashAddr.ts'
import { xrpAddress } from '#core/chains/xrp/xrpAddress.ts'
import { base58check } from '#lib/encoding/base58check.ts'
import { toBech32, toSegwitAddress } from '#lib/encoding/bech32.ts'
import { bytesTo0x, bytesToHex } from '#lib/encoding/hex.ts'

import { isZeroAddress } from './lostAddresses.ts'

const legacy =
  (...version: number[]) =>
  (hash: Uint8Array) =>
    base58check().encode(Uint8Array.from([...version, ...hash]))

test.each<[network: string, length: number, write: (account: Uint8Array) => string]>([
  ['an EVM network', 20, bytesTo0x],
  ['Sui, Aptos and Starknet', 32, bytesTo0x],
  ['NEAR', 32, bytesToHex],
  ['Solana', 32, (key) => base58.encode(key)],
  ['Bitcoin', 20, (hash) => toSegwitAddress('bc', 0, hash)],
  ['Bitcoin, to a taproot key', 32, (key) => toSegwitAddress('bc', 1, key)],
  ['Bitcoin, as before 2017', 20, legacy(0)],
  ['Bitcoin, to a script', 20, legacy(5)],
  ['Litecoin', 20, legacy(48)],
  ['Litecoin, to a script', 20, legacy(50)],
  ['Dogecoin', 20, legacy(30)],
  ['Dogecoin, to a script', 20, legacy(22)],
  ['Zcash', 20, legacy(0x1c, 0xb8)],
  ['Zcash, to a script', 20, legacy(0x1c, 0xbd)],
  ['Bitcoin Cash', 20, (hash) => cashAddr({ kind: 0, hash })],
  ['Monero', 32, (key) => moneroAddress(key, key)],
  ['the XRP Ledger', 20, xrpAddress],
  ['Stellar', 32, stellarAddress],
  ['Tron', 20, tronAddress],
  ['TON', 32, tonAddress],
  ['Algorand', 32, algorandAddressFromPublicKey],
  ['Quantus', 32, quantusAddress],
  ['Osmosis', 20, (hash) => toBech32('osmo', hash)],
])('the zero address of %s is nobody’s, and its neighbour somebody’s', (_, length, write) => {
  const somebody = Uint8Array.from({ length }, (_byte, at) => at * 7 + 1)
  expect([new Uint8Array(length), somebody].map((account) => isZeroAddress(write(account)))).toEqual([
    true,
    false,
  ])
})

test('what people burn on purpose isn’t sent to the zero address', () => {
  const burns = [`0x${'0'.repeat(36)}dEaD`, '1nc1nerator11111111111111111111111111111111']
  expect(burns.map(isZeroAddress)).toEqual([false, false])
})
