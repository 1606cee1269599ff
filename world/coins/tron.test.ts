import { utils } from 'tronweb'

import { moneyMovesOnce } from './moneyMovesOnce.ts'

moneyMovesOnce(
  'tron',
  async (ask) => {
    const { privateKey, address: forms } = utils.accounts.generateAccount()
    const address = forms.base58
    return {
      address,
      balance: async () =>
        (await ask<{ balance: number }>('tron/wallet/getaccount', { address, visible: true })).balance / 1e6,
      history: async () => {
        const path = `tron/v1/accounts/${address}/transactions?limit=15`
        return (await ask<{ data: { txID: string }[] }>(path)).data.map(({ txID }) => txID)
      },
      pay: async (from, to, amount) => {
        const transfer = {
          owner_address: from,
          to_address: to,
          amount: Math.floor(Number(amount) * 1e6),
          visible: true,
        }
        const built = await ask<{ Error?: string }>('tron/wallet/createtransaction', transfer)
        if (built.Error !== undefined) return async () => String(built.Error)
        const signed = utils.crypto.signTransaction(privateKey, built as never)
        return async () => {
          type Said = { txid: string; code?: string }
          const said = await ask<Said>('tron/wallet/broadcasttransaction', signed)
          return said.code ?? said.txid
        }
      },
    }
  },
  { again: 'DUP_TRANSACTION_ERROR', tooMuch: /balance is not sufficient/, forged: 'SIGERROR' },
)
