import { randomBytes } from 'node:crypto'

import { beginCell, external, internal, SendMode, storeMessage } from '@ton/core'
import { keyPairFromSeed } from '@ton/crypto'
import { WalletContractV4 } from '@ton/ton'

import { moneyMovesOnce } from './moneyMovesOnce.ts'

interface Entry {
  transaction_id: { hash: string }
  out_msgs: object[]
}

moneyMovesOnce(
  'ton',
  async (ask) => {
    const pair = keyPairFromSeed(randomBytes(32))
    const wallet = WalletContractV4.create({ workchain: 0, publicKey: pair.publicKey })
    const address = wallet.address.toString({ bounceable: false })
    const get = async <T>(what: string, of = address) =>
      (await ask<{ result: T }>(`ton/api/v2/${what}?address=${encodeURIComponent(of)}&limit=15`)).result
    return {
      address,
      balance: async () => Number(await get<string>('getAddressBalance')) / 1e9,
      history: async () => (await get<Entry[]>('getTransactions')).map((one) => one.transaction_id.hash),
      pay: async (from, to, amount) => {
        type State = { seqno?: number; account_state: string }
        const { seqno = 0, account_state } = await get<State>('getWalletInformation', from)
        const body = wallet.createTransfer({
          seqno,
          secretKey: pair.secretKey,
          sendMode: SendMode.PAY_GAS_SEPARATELY | SendMode.IGNORE_ERRORS,
          messages: [internal({ to, value: amount, bounce: false })],
        })
        const init = account_state === 'active' ? null : wallet.init
        const message = external({ to: from, init, body })
        const boc = beginCell().store(storeMessage(message)).endCell().toBoc().toString('base64')
        return async () => {
          const said = await ask<{ ok: boolean; error: string }>('ton/api/v2/sendBocReturnHash', { boc })
          if (!said.ok) return said.error
          const [last] = await get<Entry[]>('getTransactions')
          return last?.out_msgs.length ? last.transaction_id.hash : 'nothing was sent'
        }
      },
    }
  },
  { again: /exitcode=33/, tooMuch: 'nothing was sent', forged: /exitcode=35/ },
)
