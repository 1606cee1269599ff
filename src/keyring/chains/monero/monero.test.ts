/*
 * Recomputes an account's Monero keys and address with curve arithmetic and compares them with
 * what the credential functions return. The second test covers their refusals.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { keccak256 } from 'viem'
import { expect, test } from 'vitest'

import { moneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { TEST_PASSWORD, testContext } from '#keyring/worker/testing/testContext.ts'

import { getMoneroViewCredentials, revealMoneroKeys } from './moneroCredentials.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
const reveal = async (accountId: string, password = TEST_PASSWORD) =>
  revealMoneroKeys(context, password, accountId)

test('the revealed keys are those of the address, and the one that only looks follows from the other', async () => {
  const { address, privateSpendKey, privateViewKey } = await reveal('hd:w1:1')
  // The private view key is the Keccak hash of the private spend key, read as a little-endian
  // number and reduced by the order of the curve's group.
  const view = fromLittleEndian(hexToBytes(keccak256(hexToBytes(privateSpendKey)))) % ed25519.Point.Fn.ORDER
  // The number is written back with a fixed 32 bytes, so leading zeros of a small value are kept.
  expect(privateViewKey).toBe(bytesToHex(toLittleEndian(view, 32)))
  // Each public key is the base point multiplied by its private key, and the address is made from
  // the two.
  const [spendPoint, viewPoint] = [privateSpendKey, privateViewKey].map((key) =>
    ed25519.Point.BASE.multiply(fromLittleEndian(hexToBytes(key))).toBytes(),
  )
  expect(address).toBe(moneroAddress(spendPoint ?? new Uint8Array(), viewPoint ?? new Uint8Array()))
  expect(address).toBe(context.accounts()[1]?.moneroAddress)
  expect(await getMoneroViewCredentials(context, 'hd:w1:1')).toEqual({ address, privateViewKey })
})

// The first case gives a wrong password and an imported key together. It expects the password
// error, so the password must be checked first.
test.each<[string, () => Promise<unknown>]>([
  ['Invalid password or corrupted vault', () => reveal('imp:k1', 'another password')],
  ['Imported-key accounts have no Monero keys', () => reveal('imp:k1')],
  ['Imported accounts have no Monero balance', async () => getMoneroViewCredentials(context, 'imp:k1')],
])('%s', async (refusal, attempt) => {
  // The attempts are functions, so each call starts inside its own test and its rejection is
  // caught there.
  await expect(attempt()).rejects.toThrow(refusal)
})
