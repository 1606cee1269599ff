import { Account } from '@aptos-labs/ts-sdk'

import { explored, moneyMovesOnce } from './moneyMovesOnce.ts'

moneyMovesOnce(
  'aptos',
  async (ask) => {
    const account = Account.generate()
    const address = account.accountAddress.toString()
    return {
      address,
      balance: async () => {
        const call = { function: '0x1::coin::balance', type_arguments: [], arguments: [address] }
        return Number((await ask<string[]>('aptos/v1/view', call))[0]) / 1e8
      },
      history: () => explored(ask, 'aptos', address),
      pay: async (from, to, amount) => {
        const { sequence_number } = await ask<{ sequence_number: string }>(`aptos/v1/accounts/${from}`)
        const draft = {
          sender: from,
          sequence_number,
          max_gas_amount: '2000',
          gas_unit_price: '100',
          expiration_timestamp_secs: String(Math.floor(Date.now() / 1_000) + 60),
          payload: {
            type: 'entry_function_payload',
            function: '0x1::aptos_account::transfer',
            type_arguments: [],
            arguments: [to, String(Math.floor(Number(amount) * 1e8))],
          },
        }
        const message = await ask<string>('aptos/v1/transactions/encode_submission', draft)
        const signature = {
          type: 'ed25519_signature',
          public_key: account.publicKey.toString(),
          signature: account.sign(message).toString(),
        }
        return async () => {
          type Said = { hash?: string; message: string }
          const taken = await ask<Said>('aptos/v1/transactions', { ...draft, signature })
          if (!taken.hash) return taken.message
          type Told = { success: boolean; vm_status: string }
          const { success, vm_status } = await ask<Told>(`aptos/v1/transactions/by_hash/${taken.hash}`)
          return success ? taken.hash : vm_status
        }
      },
    }
  },
  { again: /SEQUENCE_NUMBER_TOO_OLD/, tooMuch: /EINSUFFICIENT_BALANCE/, forged: /INVALID_AUTH_KEY/ },
)
