/*
 * Runs the shared money check against the Cosmos Hub with a real CosmJS wallet. The check gets a
 * fresh wallet that can tell its balance and history and can sign a bank payment. Paying has two
 * stages: signing yields a function, and calling that function broadcasts the bytes and reads the
 * outcome. The patterns at the end name the refusals that the check should meet.
 */
import {
  DirectSecp256k1HdWallet,
  encodePubkey,
  makeAuthInfoBytes,
  makeSignDoc,
  Registry,
} from '@cosmjs/proto-signing'
import { TxRaw } from 'cosmjs-types/cosmos/tx/v1beta1/tx'

import { explored, moneyMovesOnce } from './moneyMovesOnce.ts'

const SEND = '/cosmos.bank.v1beta1.MsgSend'
/**
 * Amounts in base units must be whole, since the chain reads them as big integers; 1000001.9
 * becomes 1000001.
 */
const coins = (amount: string | number) => [{ denom: 'uatom', amount: String(Math.floor(Number(amount))) }]

/**
 * Both the answer to a broadcast and a later look-up have this shape.
 */
interface Said {
  tx_response: { code: number; raw_log: string; txhash: string }
}

moneyMovesOnce(
  'cosmoshub',
  async (ask) => {
    const wallet = await DirectSecp256k1HdWallet.generate(12, { prefix: 'cosmos' })
    const [account] = await wallet.getAccounts()
    if (!account) throw new Error('no account')
    const { address } = account
    const value = Buffer.from(account.pubkey).toString('base64')
    const pubkey = encodePubkey({ type: 'tendermint/PubKeySecp256k1', value })
    return {
      address,
      balance: async () => {
        const path = `cosmoshub/cosmos/bank/v1beta1/balances/${address}`
        // The chain lists its own coin first, so the first entry is ATOM: 7500000 uatom reads as
        // 7.5.
        return Number((await ask<{ balances: { amount: string }[] }>(path)).balances[0]?.amount) / 1e6
      },
      history: () => explored(ask, 'cosmoshub', address),
      pay: async (from, to, amount) => {
        type Known = { account: { account_number: string; sequence: string } }
        // The sequence goes into the signed auth info and the account number into the sign doc, so
        // both must be known before signing.
        const known = await ask<Known>(`cosmoshub/cosmos/auth/v1beta1/accounts/${from}`)
        const message = {
          typeUrl: SEND,
          value: { fromAddress: from, toAddress: to, amount: coins(Number(amount) * 1e6) },
        }
        const bodyBytes = new Registry().encodeTxBody({ messages: [message] })
        const signer = { pubkey, sequence: Number(known.account.sequence) }
        // The least fee for 200,000 gas at 0.005 is 1,000 uatom, so 5,000 is enough.
        const authInfoBytes = makeAuthInfoBytes([signer], coins(5_000), 200_000, undefined, undefined)
        const number = Number(known.account.account_number)
        const doc = makeSignDoc(bodyBytes, authInfoBytes, 'cosmoshub-4', number)
        // The wallet signs with its own key whatever `from` says, so a payment in another's name
        // fails the signature test.
        const { signature } = await wallet.signDirect(address, doc)
        const signatures = [Buffer.from(signature.signature, 'base64')]
        const raw = TxRaw.encode({ bodyBytes, authInfoBytes, signatures }).finish()
        const sent = { tx_bytes: Buffer.from(raw).toString('base64'), mode: 'BROADCAST_MODE_SYNC' }
        // The bytes are fixed by now. A second call sends the same sequence, 0, when the chain
        // already expects 1.
        return async () => {
          const path = 'cosmoshub/cosmos/tx/v1beta1/txs'
          const taken = (await ask<Said>(path, sent)).tx_response
          // A code here means that the node refused it; a payment that was taken can still fail in
          // its block, which the look-up tells.
          if (taken.code !== 0) return taken.raw_log
          const { code, raw_log, txhash } = (await ask<Said>(`${path}/${taken.txhash}`)).tx_response
          return code === 0 ? txhash : raw_log
        }
      },
    }
  },
  {
    again: /account sequence mismatch, expected 1, got 0/,
    tooMuch: /insufficient funds/,
    forged: /signature verification failed/,
  },
)
