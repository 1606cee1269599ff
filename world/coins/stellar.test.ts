/*
 * Describes a Stellar wallet to moneyMovesOnce: a random key pair whose public key is the address,
 * with reads of balance and history through Horizon paths. Paying asks for the sequence number,
 * builds and signs a payment of lumens, and hands back a function that submits it, so the same
 * signed envelope can go out twice.
 */
import {
  Account,
  Asset,
  BASE_FEE,
  Keypair,
  Networks,
  Operation,
  TransactionBuilder,
} from '@stellar/stellar-base'

import { moneyMovesOnce } from './moneyMovesOnce.ts'

interface Said {
  hash?: string
  extras?: { result_codes: { transaction: string; operations?: [string] } }
}

moneyMovesOnce(
  'stellar',
  async (ask) => {
    const pair = Keypair.random()
    const address = pair.publicKey()
    const account = (id = address) =>
      ask<{ sequence: string; balances: { balance: string }[] }>(`stellar/accounts/${id}`)
    return {
      address,
      balance: async () => Number((await account()).balances[0]?.balance),
      history: async () => {
        const path = `stellar/accounts/${address}/payments?order=desc&limit=15`
        const page = await ask<{ _embedded: { records: { transaction_hash: string }[] } }>(path)
        return page._embedded.records.map((one) => one.transaction_hash)
      },
      pay: async (from, to, amount) => {
        const { sequence } = await account(from)
        // The builder adds 1 to this sequence number, which is what the ledger expects next.
        const transaction = new TransactionBuilder(new Account(from, sequence), {
          fee: BASE_FEE,
          networkPassphrase: Networks.PUBLIC,
        })
          .addOperation(Operation.payment({ destination: to, asset: Asset.native(), amount }))
          .setTimeout(60)
          .build()
        transaction.sign(pair)
        const tx = new URLSearchParams({ tx: transaction.toXDR() })
        return async () => {
          const { hash, extras } = await ask<Said>('stellar/transactions', tx)
          // The operation's code goes before the transaction's, which would just say tx_failed for
          // op_underfunded.
          return hash ?? extras?.result_codes.operations?.[0] ?? extras?.result_codes.transaction ?? ''
        }
      },
    }
  },
  { again: 'tx_bad_seq', tooMuch: 'op_underfunded', forged: 'tx_bad_auth' },
)
