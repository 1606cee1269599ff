import { KeyPair } from '@near-js/crypto'
import { ml_dsa65 } from '@noble/post-quantum/ml-dsa.js'
import { createKeyPairSignerFromBytes } from '@solana/kit'
import { mnemonicToSecretKey } from 'algosdk'
import { privateKeyToAddress } from 'viem/accounts'
import { expect, test } from 'vitest'

import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { nearPqPublicKey } from '#keyring/chains/near/signNear.ts'
import { TEST_PASSWORD, testContext } from '#keyring/worker/testing/testContext.ts'

import { revealAccountKeys } from './revealAccountKeys.ts'

const EVM_KEY = '11'.repeat(32)
const SOLANA_KEY = bytesToBase58(new Uint8Array(32).fill(7))
const context = await testContext([
  { id: 'k1', name: 'Imported 1', kind: 'evm', secret: EVM_KEY },
  { id: 'k2', name: 'Imported 2', kind: 'solana', secret: SOLANA_KEY },
])
const reveal = async (accountId: string, password = TEST_PASSWORD) =>
  revealAccountKeys(context, password, accountId)

test('other wallets find the same account behind each key', async () => {
  const account = context.accounts()[1]
  const keys = await reveal('hd:w1:1')
  const { publicKeyB58 } = await nearPqPublicKey(context, 'hd:w1:1')
  const quantum = base58ToBytes(keys.nearQuantum?.replace('ml-dsa-65:', '') ?? '')
  const { publicKey, secretKey } = ml_dsa65.keygen(quantum)

  expect(privateKeyToAddress(keys.evm as `0x${string}`)).toBe(account?.evmAddress)
  expect((await createKeyPairSignerFromBytes(base58ToBytes(keys.solana ?? ''))).address).toBe(
    account?.solanaAddress,
  )
  expect(bytesToHex(KeyPair.fromString(keys.near as `ed25519:${string}`).getPublicKey().data)).toBe(
    account?.nearAddress,
  )
  expect(bytesToBase58(publicKey)).toBe(publicKeyB58)
  expect(keys.nearQuantumExpanded).toBe(`ml-dsa-65:${bytesToBase58(secretKey)}`)
  expect(mnemonicToSecretKey(keys.algorandClassic ?? '').addr.toString()).toBe(keys.algorandClassicAddress)
  expect(keys.algorandClassicAddress).toBe(account?.algorandClassicAddress)
})

test('imported keys have one text each', async () => {
  expect(await reveal('imp:k1')).toEqual({ evm: `0x${EVM_KEY}` })
  const { solana = '', ...others } = await reveal('imp:k2')
  expect(others).toEqual({})
  expect((await createKeyPairSignerFromBytes(base58ToBytes(solana))).address).toBe(
    context.accounts()[3]?.solanaAddress,
  )
})

test('nothing is revealed for a wrong password', async () => {
  await expect(reveal('hd:w1:1', 'another password')).rejects.toThrow('Invalid password or corrupted vault')
})
