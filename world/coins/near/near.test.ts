/*
 * Runs the shared `moneyMovesOnce` scenario for NEAR with a real key pair and transactions built
 * and signed by the NEAR libraries. The callback supplies an address, ways to read balance and
 * history, and a `pay` that signs first and returns a function that sends. The closing patterns
 * are names of refusals that `whyInvalid` gives.
 */
import { KeyPairEd25519, PublicKey } from '@near-js/crypto'
import {
  actionCreators,
  createTransaction,
  encodeTransaction,
  Signature,
  SignedTransaction,
} from '@near-js/transactions'
import { sha256 } from '@noble/hashes/sha2.js'
import { base58 } from '@scure/base'
import { parseUnits } from 'viem'

import { moneyMovesOnce } from '#world/coins/moneyMovesOnce.ts'

interface Said {
  result?: { transaction: { hash: string } }
  error?: { data: unknown }
}

moneyMovesOnce(
  'near',
  async (ask) => {
    const pair = KeyPairEd25519.fromRandom()
    // The public key in hex is an implicit account's name, so the account needs no separate
    // creation.
    const address = Buffer.from(pair.getPublicKey().data).toString('hex')
    const call = (method: string, params: unknown) =>
      ask<Said>('near-1', { jsonrpc: '2.0', id: 'x', method, params })
    const query = async <T>(request_type: string, more: object) =>
      (await call('query', { request_type, finality: 'final', ...more })).result as T
    return {
      address,
      balance: async () =>
        Number((await query<{ amount: string }>('view_account', { account_id: address })).amount) / 1e24,
      history: async () => {
        const path = `nearblocks/v1/account/${address}/txns?per_page=25&order=desc`
        const { txns } = await ask<{ txns: { transaction_hash: string }[] }>(path)
        return txns.map((one) => one.transaction_hash)
      },
      pay: async (from, to, amount) => {
        // The owner's key is derived from `from`, but `pair` signs: a `from` other than `address`
        // yields a signature that does not match.
        const owner = PublicKey.fromString(`ed25519:${base58.encode(Buffer.from(from, 'hex'))}`)
        type Key = { nonce: number; block_hash: string }
        const { nonce, block_hash } = await query<Key>('view_access_key', {
          account_id: from,
          public_key: owner.toString(),
        })
        const action = actionCreators.transfer(parseUnits(amount, 24))
        // The nonce must exceed the key's last one: a fresh implicit key at 170000000000000 signs
        // its first transaction with 170000000000001.
        const transaction = createTransaction(from, owner, to, nonce + 1, [action], base58.decode(block_hash))
        const { signature } = pair.sign(sha256(encodeTransaction(transaction)))
        const signed = new SignedTransaction({
          transaction,
          signature: new Signature({ keyType: 0, data: signature }),
        })
        const boxed = Buffer.from(signed.encode()).toString('base64')
        // The bytes are fixed before this runs, so calling it twice sends the same transaction and
        // nonce again.
        return async () => {
          const { result, error } = await call('broadcast_tx_commit', [boxed])
          // A refusal comes back as text, which keeps the names inside its nested data searchable.
          return result?.transaction.hash ?? JSON.stringify(error?.data)
        }
      },
    }
  },
  { again: /InvalidNonce/, tooMuch: /NotEnoughBalance/, forged: /InvalidSignature/ },
)
