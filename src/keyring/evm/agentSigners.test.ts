/*
 * Checks the agent's session and vault signers against viem, which derives the same keys on its
 * own and recovers the signer from each signature. The tests share one context made at load; the
 * one for an imported key replaces only `borrow` in a copy of it. The refusals at the end are told
 * apart by the sentence they throw.
 */
import {
  concat,
  keccak256,
  recoverAddress,
  recoverTransactionAddress,
  stringToHex,
  toHex,
  zeroAddress,
} from 'viem'
import { mnemonicToAccount, privateKeyToAddress } from 'viem/accounts'
import { recoverAuthorizationAddress } from 'viem/utils'
import { expect, test } from 'vitest'

import type { SignerContext } from '#keyring/worker/context.ts'
import { TEST_PHRASE, testContext } from '#keyring/worker/testing/testContext.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'

import * as agent from './agentSigners.ts'

const context = await testContext()
/**
 * Derivation number 1 of wallet w1. The same 1 stands as the hardened `1'` in both paths below.
 */
const ME = 'hd:w1:1'
const DIGEST = keccak256('0x01')
const at = (path: string) => mnemonicToAccount(TEST_PHRASE, { path: `m/44'/60'/${path}` }).address
const [SESSION, VAULT] = [at("9000'/1'/3'"), at("9001'/1'/0'")]

test('the keys hang at their paths, and sign as those addresses', async () => {
  const transaction = { type: 'eip1559', chainId: 143, nonce: 0, gas: 21_000n, value: 5n } as const
  // The sender is recovered from the signed bytes alone, so a signature by another key would give
  // another address.
  const senderOf = (signed: Hex) =>
    recoverTransactionAddress({ serializedTransaction: signed as `0x02${string}` })
  expect(await agent.agentSessionAddress(context, ME, 3)).toBe(SESSION)
  // The largest rotation that is accepted, 2147483646. One more is refused in the table below.
  expect(await agent.agentSessionAddress(context, ME, 2 ** 31 - 2)).toBe(at("9000'/1'/2147483646'"))
  expect(await senderOf(await agent.agentSessionSignTransaction(context, ME, 3, transaction))).toBe(SESSION)
  const signature = await agent.agentSessionSignDigest(context, ME, 3, DIGEST)
  expect(await recoverAddress({ hash: DIGEST, signature })).toBe(SESSION)

  expect(await agent.agentVaultAddress(context, ME)).toBe(VAULT)
  expect(await senderOf(await agent.signVaultEvmTransaction(context, ME, transaction))).toBe(VAULT)
  const authorization = await agent.signVaultAuthorization(context, ME, zeroAddress, 143, 1)
  expect(await recoverAuthorizationAddress({ authorization })).toBe(VAULT)
})

test('those of an imported key come from its hash', async () => {
  const key = keccak256('0x02')
  const ORDER = 0xfffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141n
  // The hash modulo ORDER - 1 lies between 0 and ORDER - 2, so adding 1 gives 1 to ORDER - 1: a
  // valid private key, never zero.
  const related = (label: string) =>
    privateKeyToAddress(
      toHex((BigInt(keccak256(concat([key, stringToHex(label)]))) % (ORDER - 1n)) + 1n, { size: 32 }),
    )
  const imported: SignerContext = {
    ...context,
    // The id is ignored, and the key's bytes are decoded anew for each call, so a signer that
    // wipes what it was lent can't spoil the next one.
    borrow: async (_, work) => work({ kind: 'imported-evm', key: hexToBytes(key) }),
  }
  expect(await agent.agentSessionAddress(imported, 'imp:1', 7)).toBe(related('zelvar-agent-session-v1/7'))
  expect(await agent.agentVaultAddress(imported, 'imp:1')).toBe(related('zelvar-agent-vault-v1'))
})

// The rotations are one past the limit, one below zero and a fraction. The digests lack their last
// digit and their "0x".
test.each<[string, () => unknown]>([
  ['Bad rotation', () => agent.agentSessionAddress(context, ME, 2 ** 31 - 1)],
  ['Bad rotation', () => agent.agentSessionAddress(context, ME, -1)],
  ['Bad rotation', () => agent.agentSessionAddress(context, ME, 1.5)],
  ['Bad digest', () => agent.agentSessionSignDigest(context, ME, 0, DIGEST.slice(0, -1) as Hex)],
  ['Bad digest', () => agent.agentSessionSignDigest(context, ME, 0, DIGEST.slice(2) as Hex)],
  ['Refusing to delegate the vault', () => agent.signVaultAuthorization(context, ME, SESSION, 143, 1)],
])('refuses: %s (%#)', async (sentence, request) => {
  // The request is made here and not in the table, and its refusal has to arrive as a rejected
  // promise, not as a synchronous throw.
  await expect(request()).rejects.toThrow(sentence)
})
