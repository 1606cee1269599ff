/*
 * Checks Bitcoin keys derived by bip32.ts against published public keys and addresses, then checks
 * that secpKey puts an account's number at the same place in the path. Both tests start from one
 * seed, made once from a constant phrase.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { mnemonicToSeedSync } from '@scure/bip39'
import { expect, test } from 'vitest'

import { toSegwitAddress } from '#lib/encoding/bech32.ts'
import { hash160 } from '#lib/encoding/hash160.ts'

import { bip32Derive, bip32Master } from './bip32.ts'
import { SECP_BRANCHES, secpKey } from './chainKeys.ts'

const seed = mnemonicToSeedSync(`${'abandon '.repeat(11)}about`)

// The standard's own vectors: two addresses to receive with, and one for change, which the wallet never makes.
test.each([
  [
    '0/0',
    '0330d54fd0dd420a6e5f8d3624f5f3482cae350f79d5f0753bf5beef9c2d91af3c',
    'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu',
  ],
  [
    '0/1',
    '03e775fd51f0dfb8cd865d9ff1cca2a158cf651fe997fdc9fee9c1d3b5e995ea77',
    'bc1qnjg0jd8228aq7egyzacy8cys3knf9xvrerkf9g',
  ],
  [
    '1/0',
    '03025324888e429ab8e3dbaf1f7802648b9cd01e9b418485c5fa4c1b9b5700e1a6',
    'bc1q8c6fshw2dlwun7ekn9qwf37cu2rn755upcp6el',
  ],
])('address %s', (path, publicKey, address) => {
  const { key } = bip32Derive(bip32Master(seed), `84'/0'/0'/${path}`)
  const ours = secp256k1.getPublicKey(key, true)
  expect(Buffer.from(ours).toString('hex')).toBe(publicKey)
  expect(toSegwitAddress('bc', 0, hash160(ours))).toBe(address)
})

test.each([0, 1])('account %i receives at the address of its number', (account) => {
  // The account's number is the last, soft level, not the hardened third one: account 1 is
  // 84'/0'/0'/0/1, which is the second address in the table above.
  const { key } = bip32Derive(bip32Master(seed), `84'/0'/0'/0/${account}`)
  expect(secpKey(seed, SECP_BRANCHES.bitcoin, account)).toEqual(key)
})
