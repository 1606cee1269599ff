import { describe, expect, test } from 'vitest'

import { base58check } from '#lib/encoding/base58check.ts'

import {
  algorandAddressFromPublicKey,
  decodeAlgorandAddress,
  isValidAlgorandAddress,
} from './algorand/algorandAddress.ts'
import { cosmosChain, isCosmosAddress } from './cosmos/cosmosChains.ts'
import { decodeMoneroBase58, isValidMoneroAddress } from './monero/moneroAddress.ts'
import { decodeStellarAddress, isValidStellarAddress } from './stellar/stellarAddress.ts'
import { isValidTonAddress } from './ton/tonAddress.ts'
import { isValidTronAddress, trc20TransferParams, tronAddressToHex } from './tron/tronAddress.ts'
import { decodeXrpAddress, isValidXrpAddress } from './xrp/xrpAddress.ts'

const XRP = 'rHsMGQEkVNJmpGWs8XUBoTBiAAbwxZN5v3'
const STELLAR = 'GB3JDWCQJCWMJ3IILWIGDTQJJC5567PGVEVXSCVPEQOTDN64VJBDQBYX'
const TRON = 'TUEZSdKsoDHQMeZwihtdoBiN46zxhGWYdH'
const ALGORAND = 'EP2D7TV7IAFANZHK3B6QLKB53N5UTD7RARVXZTWCPCRQQBKYVGM2XIMT2Q'
const MONERO =
  '44AFFq5kSiGBoZ4NMDwYtN18obc8AemS33DBLWs3H7otXft3XjrpDtQGv7SqSsaBYBb98uNbr2VBBEt7f2wfn3RVGQBEP3A'
const TON = 'UQAzWZa6nM5mJev91wGc7VCSfBoIsYRqKJpV78N8Add9-RKY'
const RAW_TON = `0:${'Ab'.repeat(32)}`

describe('an address is taken', () => {
  test.each([
    ['of the XRP Ledger', isValidXrpAddress, XRP],
    ['of Stellar', isValidStellarAddress, STELLAR],
    ['of Stellar in lower case', isValidStellarAddress, STELLAR.toLowerCase()],
    ['of Tron', isValidTronAddress, TRON],
    ['of Algorand', isValidAlgorandAddress, ALGORAND],
    ['of Algorand in lower case', isValidAlgorandAddress, ALGORAND.toLowerCase()],
    ['of Monero', isValidMoneroAddress, MONERO],
    [
      'of Monero for one payment',
      isValidMoneroAddress,
      '4LL9oSLmtpccfufTMvppY6JwXNouMBzSkbLYfpAV5Usx3skxNgYeYTRj5UzqtReoS44qo9mtmXCqY45DJ852K5Jv2bYXZKKQePHES9khPK',
    ],
    [
      'of Monero below another',
      isValidMoneroAddress,
      '888tNkZrPN6JsEgekjMnABU4TBzc2Dt29EPAvkRxbANsAnjyPbb3iQ1YBRk1UXcdRsiKc9dhwMVgN5S9cQUiyoogDavup3H',
    ],
    ['of TON', isValidTonAddress, TON],
    ['of TON in its raw form', isValidTonAddress, RAW_TON],
    ['of the masterchain of TON', isValidTonAddress, `-1${RAW_TON.slice(1)}`],
  ])('%s, with blanks around it', (_, isValid, address) => {
    expect(isValid(` ${address}\n`)).toBe(true)
  })
})

/** The same text with its last but one letter changed to another of its alphabet. */
const misspelt = (address: string) =>
  address.slice(0, -2) + (address.at(-2) === '3' ? '4' : '3') + address.slice(-1)

describe('an address is refused', () => {
  const zeroAccount = (version: number) =>
    base58check(undefined, 'ripple').encode(Uint8Array.of(version, ...new Uint8Array(20)))
  test.each([
    [decodeXrpAddress, isValidXrpAddress, misspelt(XRP), 'Bad XRP checksum'],
    [decodeXrpAddress, isValidXrpAddress, XRP.replace('H', '0'), 'Invalid ripple base58 character'],
    [decodeXrpAddress, isValidXrpAddress, zeroAccount(1), 'Not a classic XRP address'],
    [
      decodeXrpAddress,
      isValidXrpAddress,
      'XVLhHMPHU98es4dbozjVtdWzVrDjtV18pX8yuPT7y4xaEHi',
      'Invalid XRP address length',
    ],
    [decodeStellarAddress, isValidStellarAddress, misspelt(STELLAR), 'Bad Stellar checksum'],
    [
      decodeStellarAddress,
      isValidStellarAddress,
      'SBUV3MRWKNS6AYKZ6E6MOUVF2OYMON3MIUASWL3JLY5E3ISDJFELYBRZ',
      'Not a Stellar ed25519 public address',
    ],
    [
      decodeStellarAddress,
      isValidStellarAddress,
      'MA7QYNF7SOWQ3GLR2BGMZEHXAVIRZA4KVWLTJJFC7MGXUA74P7UJVAAAAAAAAAAAAAJLK',
      'Invalid Stellar address length',
    ],
    [tronAddressToHex, isValidTronAddress, misspelt(TRON), 'Bad Tron checksum'],
    [tronAddressToHex, isValidTronAddress, '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', 'Not a Tron address'],
    [tronAddressToHex, isValidTronAddress, TRON.slice(0, -2), 'Invalid Tron address length'],
    [decodeAlgorandAddress, isValidAlgorandAddress, misspelt(ALGORAND), 'Bad Algorand address checksum'],
    [decodeAlgorandAddress, isValidAlgorandAddress, ALGORAND.slice(1), 'Invalid Algorand address'],
    [decodeAlgorandAddress, isValidAlgorandAddress, `${ALGORAND}A`, 'Invalid Algorand address'],
  ])('%o: %o refuses %s', (decode, isValid, address, refusal) => {
    expect(() => decode(address)).toThrow(new Error(refusal))
    expect(isValid(address)).toBe(false)
  })

  test.each([
    ['a Monero address with a wrong letter', isValidMoneroAddress, misspelt(MONERO)],
    ['a Monero address without its last letter', isValidMoneroAddress, MONERO.slice(0, -1)],
    ['nothing', isValidMoneroAddress, ''],
    ['a Tron address in hex', isValidTronAddress, tronAddressToHex(TRON)],
    ['a TON address with a wrong letter', isValidTonAddress, misspelt(TON)],
    ['a TON address in the other base64', isValidTonAddress, TON.replace('-', '+')],
    ['a raw TON address that is too short', isValidTonAddress, RAW_TON.slice(0, -1)],
  ])('%s', (_, isValid, address) => {
    expect(isValid(address)).toBe(false)
  })
})

test('Monero base58 has no blocks that overflow', () => {
  expect(decodeMoneroBase58('jpXCZedGfVQ')).toEqual(new Uint8Array(8).fill(255))
  expect(decodeMoneroBase58('jpXCZedGfVR')).toBeUndefined()
  expect(decodeMoneroBase58('1')).toBeUndefined()
})

test('an Algorand key has 32 bytes', () => {
  const zeros = new Uint8Array(32)
  expect(decodeAlgorandAddress(algorandAddressFromPublicKey(zeros))).toEqual(zeros)
  expect(() => algorandAddressFromPublicKey(zeros.subarray(1))).toThrow(
    'Algorand public key must be 32 bytes',
  )
})

test('a Cosmos address belongs to one chain and has 20 bytes', () => {
  const address = 'osmo19rl4cm2hmr8afy4kldpxz3fka4jguq0a5m7df8'
  const contract = 'osmo1qg5ega6dykkxc307y25pecuufrjkxkaggkkxh7nad0vhyhtuhw3sqaa3c5'
  const taken = (id: string, text: string) => isCosmosAddress(cosmosChain(id), text)
  expect([taken('osmosis', ` ${address}`), taken('cosmoshub', address), taken('osmosis', contract)]).toEqual([
    true,
    false,
    false,
  ])
  expect(() => cosmosChain('juno')).toThrow('Unknown Cosmos chain: juno')
})

test('a token transfer on Tron spells its recipient and amount', () => {
  expect(trc20TransferParams(TRON, 1_000_000n)).toBe(
    `${'0'.repeat(24)}${tronAddressToHex(TRON).slice(2)}${'f4240'.padStart(64, '0')}`,
  )
  expect(() => trc20TransferParams(TRON, -1n)).toThrow(RangeError)
})
