import algosdk from 'algosdk'

import { moneyMovesOnce } from './moneyMovesOnce.ts'

moneyMovesOnce(
  'algorand',
  async (ask) => {
    const account = algosdk.generateAccount()
    const address = account.addr.toString()
    return {
      address,
      balance: async () => (await ask<{ amount: number }>(`algorand/v2/accounts/${address}`)).amount / 1e6,
      history: async () => {
        const path = `algorand/v2/accounts/${address}/transactions?limit=25`
        const { transactions } = await ask<{ transactions: { id: string }[] }>(path)
        return transactions.map(({ id }) => id)
      },
      pay: async (from, to, amount) => {
        type Params = { 'last-round': number; 'genesis-hash': string; 'genesis-id': string }
        const params = await ask<Params>('algorand/v2/transactions/params')
        const transaction = algosdk.makePaymentTxnWithSuggestedParamsFromObject({
          sender: from,
          receiver: to,
          amount: Math.floor(Number(amount) * 1e6),
          suggestedParams: {
            flatFee: true,
            fee: 1_000,
            minFee: 1_000,
            firstValid: params['last-round'],
            lastValid: params['last-round'] + 1_000,
            genesisHash: Buffer.from(params['genesis-hash'], 'base64'),
            genesisID: params['genesis-id'],
          },
        })
        const signed = transaction.signTxn(account.sk)
        return async () => {
          const said = await ask<{ txId?: string; message: string }>('algorand/v2/transactions', signed)
          return said.txId ?? said.message
        }
      },
    }
  },
  { again: /already in ledger/, tooMuch: /overspend/, forged: /signature didn't pass/ },
)
