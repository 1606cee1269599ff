/*
 * Runs signed transfers on an in-process Solana chain, so the chain's own rules judge the message
 * and the signature together. Accounts from the phrase and both forms of imported secret take the
 * same path: find the address, fund it, compile, sign, send. An account that holds an EVM key must
 * be refused instead.
 */
import { type Address, getTransactionDecoder, lamports } from '@solana/kit'
import { LiteSVM } from 'litesvm'
import { expect, test } from 'vitest'

import { compileSolanaMessage } from '#core/chains/solana/compileSolanaMessage.ts'
import { serializeSignedSolanaTx } from '#core/chains/solana/serializeSignedSolanaTx.ts'
import { systemTransferIx } from '#core/chains/solana/transferInstructions.ts'
import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'

import { signSolanaMessage } from './signSolanaMessage.ts'

const seed = new Uint8Array(32).fill(5)
/**
 * The first secret is the bare 32-byte seed, the second is 64 bytes that begin with the same seed.
 */
const context = await testContext([
  { id: 'seed', name: 'Imported 1', kind: 'solana', secret: bytesToBase58(seed) },
  // The second half belongs to no one, and is never looked at.
  { id: 'pair', name: 'Imported 2', kind: 'solana', secret: bytesToBase58(concatBytes(seed, seed)) },
  { id: 'evm', name: 'Imported 3', kind: 'evm', secret: '11'.repeat(32) },
])
const FRIEND = '9WzDXwBbmkg8ZTbNMqUxvQRAyrZzDsGYdLVL9zYtAWWM' as Address

test.each(['hd:w1:0', 'hd:w1:1', 'imp:seed', 'imp:pair'])('the chain takes a transfer of %s', async (id) => {
  const me = context.accounts().find((account) => account.id === id)?.solanaAddress as Address
  const chain = new LiteSVM()
  // The sender gets 10^9 lamports and pays out 10^8, which leaves ample room for the fee.
  chain.airdrop(me, lamports(10n ** 9n))
  const message = compileSolanaMessage(me, chain.latestBlockhash(), [systemTransferIx(me, FRIEND, 10n ** 8n)])
  const signed = serializeSignedSolanaTx(message, await signSolanaMessage(context, id, message))
  chain.sendTransaction(getTransactionDecoder().decode(base64ToBytes(signed)))
  // The friend starts with nothing, so this exact balance shows that the transfer ran.
  expect(chain.getBalance(FRIEND)).toBe(10n ** 8n)
})

test('an EVM key signs nothing on Solana', async () => {
  await expect(signSolanaMessage(context, 'imp:evm', base58ToBytes(FRIEND))).rejects.toThrow(
    "This is an EVM-only account — it can't sign Solana transactions",
  )
})
