import { Ed25519Keypair } from '@mysten/sui/keypairs/ed25519'
import { Transaction } from '@mysten/sui/transactions'
import { parseUnits } from 'viem'

import { explored, moneyMovesOnce } from '#world/coins/moneyMovesOnce.ts'

interface Answer<T> {
  data: T
  errors?: { message: string }[]
}
interface Gas {
  address: { objects: { nodes: { address: string; version: number; digest: string }[] } }
}
interface Done {
  executeTransaction: {
    effects: { status: string; digest: string; executionError: { message: string } | null }
  } | null
}

moneyMovesOnce(
  'sui',
  async (ask) => {
    const pair = Ed25519Keypair.generate()
    const address = pair.toSuiAddress()
    const query = <T>(text: string, variables: object) => ask<Answer<T>>('sui', { query: text, variables })
    return {
      address,
      balance: async () => {
        type Found = { address: { balance: { totalBalance: string } } }
        const text = `query($a: SuiAddress!) { address(address: $a) { balance(coinType: "0x2::sui::SUI") { totalBalance } } }`
        return Number((await query<Found>(text, { a: address })).data.address.balance.totalBalance) / 1e9
      },
      history: () => explored(ask, 'sui', address),
      pay: async (from, to, amount) => {
        const text = `query($a: SuiAddress!, $t: String) { address(address: $a) {
          objects(first: 50, filter: { type: $t }) { nodes { address version digest contents { json } } } } }`
        const { data } = await query<Gas>(text, { a: from, t: '0x2::coin::Coin<0x2::sui::SUI>' })
        const transaction = new Transaction()
        transaction.setSender(from)
        transaction.setGasPrice(1_000)
        transaction.setGasBudget(5_000_000)
        transaction.setGasPayment(
          data.address.objects.nodes.map((one) => ({
            objectId: one.address,
            version: String(one.version),
            digest: one.digest,
          })),
        )
        const [coin] = transaction.splitCoins(transaction.gas, [parseUnits(amount, 9)])
        transaction.transferObjects([coin], to)
        const { bytes, signature } = await pair.signTransaction(await transaction.build())
        return async () => {
          const mutation = `mutation($b: Base64!, $s: [Base64!]!) { executeTransaction(transactionDataBcs: $b, signatures: $s) {
            effects { status digest executionError { message } } } }`
          const said = await query<Done>(mutation, { b: bytes, s: [signature] })
          const effects = said.data?.executeTransaction?.effects
          if (!effects) return said.errors?.[0]?.message ?? ''
          return effects.executionError?.message ?? effects.digest
        }
      },
    }
  },
  {
    again: /unavailable for consumption|not found/,
    tooMuch: /InsufficientGas|InsufficientCoinBalance/,
    forged: /Invalid user signature/,
  },
)
