/*
 * Signs one Sui payment and holds the result against the Sui library, which derives the same key
 * from the test phrase. The signature must be the same text, must lead back to the account's
 * address, and must fail once the bytes change. An imported key has to be refused.
 */
import { Ed25519Keypair } from '@mysten/sui/keypairs/ed25519'
import { Transaction } from '@mysten/sui/transactions'
import { verifyTransactionSignature } from '@mysten/sui/verify'
import { expect, test } from 'vitest'

import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { TEST_PHRASE, testContext } from '#keyring/worker/testing/testContext.ts'

import { signSuiTx } from './signSuiTx.ts'

const context = await testContext([{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) }])
/**
 * The 1 in the path is the account's index, which matches hd:w1:1 in the tests.
 */
const theirs = Ed25519Keypair.deriveKeypair(TEST_PHRASE, "m/44'/784'/1'/0'/0'")

async function payment(): Promise<Uint8Array> {
  const transaction = new Transaction()
  const [coin] = transaction.splitCoins(transaction.gas, [5_000_000_000n])
  transaction.transferObjects([coin], `0x${'ab'.repeat(32)}`)
  transaction.setSender(theirs.toSuiAddress())
  transaction.setGasPrice(750)
  transaction.setGasBudget(5_000_000)
  // With sender, price, budget and gas coin all given, the transaction can be built without asking
  // a node.
  transaction.setGasPayment([
    { objectId: `0x${'01'.repeat(32)}`, version: 7, digest: '11111111111111111111111111111111' },
  ])
  return transaction.build()
}

test("a payment is signed as the chain's own library does, and for nothing but a payment", async () => {
  const bytes = await payment()
  const signature = await signSuiTx(context, 'hd:w1:1', bytesToBase64(bytes))
  expect(signature).toBe((await theirs.signTransaction(bytes)).signature)
  const signer = await verifyTransactionSignature(bytes, signature)
  expect(signer.toSuiAddress()).toBe(context.accounts()[1]?.suiAddress)
  // Works on a copy and flips a single bit of byte 20, so the signature should no longer fit.
  const changed = base64ToBytes(bytesToBase64(bytes))
  changed[20] = (changed[20] ?? 0) ^ 1
  await expect(verifyTransactionSignature(changed, signature)).rejects.toThrow('Signature is not valid')
})

test('imported keys sign nothing there', async () => {
  const attempt = async () => signSuiTx(context, 'imp:k1', bytesToBase64(await payment()))
  await expect(attempt()).rejects.toThrow("Imported-key accounts can't hold Sui")
})
