import { Wallet } from 'xrpl'

import { moneyMovesOnce } from './moneyMovesOnce.ts'

moneyMovesOnce(
  'xrp',
  async (ask) => {
    const wallet = Wallet.generate()
    const { address } = wallet
    const call = async <T>(method: string, params: object) =>
      (await ask<{ result: T }>('xrp-1', { method, params: [params] })).result
    const info = (account = address) =>
      call<{ account_data: { Balance: string; Sequence: number } }>('account_info', { account })
    return {
      address,
      balance: async () => Number((await info()).account_data.Balance) / 1e6,
      history: async () => {
        type Page = { transactions: { tx: { hash: string } }[] }
        return (await call<Page>('account_tx', { account: address })).transactions.map(({ tx }) => tx.hash)
      },
      pay: async (from, to, amount) => {
        const { tx_blob } = wallet.sign({
          TransactionType: 'Payment',
          Account: from,
          Destination: to,
          Amount: String(Math.floor(Number(amount) * 1e6)),
          Fee: '12',
          Sequence: (await info(from)).account_data.Sequence,
        })
        return async () => {
          const said = await call<{ engine_result: string; tx_json: { hash: string } }>('submit', { tx_blob })
          return said.engine_result === 'tesSUCCESS' ? said.tx_json.hash : said.engine_result
        }
      },
    }
  },
  { again: 'tefPAST_SEQ', tooMuch: 'tecUNFUNDED_PAYMENT', forged: 'tefBAD_AUTH' },
)
