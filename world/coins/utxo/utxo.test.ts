import { randomBytes } from 'node:crypto'

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { crypto, payments, script as scripts, Transaction } from 'bitcoinjs-lib'

import { moneyMovesOnce, type Ask, type Person } from '#world/coins/moneyMovesOnce.ts'
import { addressOf, COINS, scriptOf, type Coin } from './coin.ts'

interface Coins {
  txid: string
  vout: number
  value: number
}

/** Somebody with one key, who pays with the first coin found. */
async function person(coin: Coin, ask: Ask): Promise<Person> {
  const secret = randomBytes(32)
  const key = secp256k1.getPublicKey(secret)
  const hash = crypto.hash160(key)
  const script =
    (coin.segwit ? payments.p2wpkh({ hash }) : payments.p2pkh({ hash })).output ?? new Uint8Array()
  const address = addressOf(coin, Buffer.from(script).toString('hex')) ?? ''
  type Dashboard = {
    data: Record<string, { address: { balance: number }; transactions: string[]; utxo: Row[] }>
  }
  type Row = { transaction_hash: string; index: number; value: number }
  const dashboard = async (of = address) => {
    const { data } = await ask<Dashboard>(`blockchair/${coin.slug}/dashboards/address/${of}?limit=10000`)
    const found = data[of]
    if (!found) throw new Error('no dashboard')
    return found
  }
  const coinsOf = async (of: string): Promise<Coins[]> =>
    coin.id === 'bitcoin'
      ? ask<Coins[]>(`bitcoin/api/address/${of}/utxo`)
      : (await dashboard(of)).utxo.map((row) => ({
          txid: row.transaction_hash,
          vout: row.index,
          value: row.value,
        }))

  return {
    address,
    balance: async () => (await dashboard()).address.balance / 1e8,
    history: async () => (await dashboard()).transactions,
    pay: async (from, to, amount) => {
      const [spent] = await coinsOf(from)
      if (!spent) throw new Error('nothing to spend')
      const value = BigInt(Math.floor(Number(amount) * 1e8))
      const transaction = new Transaction()
      const output = (of: string) => new Uint8Array(Buffer.from(scriptOf(coin, of) ?? '', 'hex'))
      transaction.addInput(Buffer.from(spent.txid, 'hex').reverse(), spent.vout)
      transaction.addOutput(output(to), value)
      const change = BigInt(spent.value) - value - 5_000n
      if (change > 0n) transaction.addOutput(output(from), change)
      const type = coin.cash ? 0x41 : 1
      const locking = payments.p2pkh({ hash }).output ?? new Uint8Array()
      const digest =
        coin.segwit || coin.cash
          ? transaction.hashForWitnessV0(0, locking, BigInt(spent.value), type)
          : transaction.hashForSignature(0, locking, type)
      const signature = secp256k1.sign(digest, secret, { prehash: false, format: 'der' })
      const unlocking = [Uint8Array.of(...signature, type), key]
      if (coin.segwit) transaction.setWitness(0, unlocking)
      else transaction.setInputScript(0, scripts.compile(unlocking))
      const hex = transaction.toHex()
      return async () => {
        if (coin.id === 'bitcoin') return ask<string>('bitcoin/api/tx', hex)
        type Said = { data: { transaction_hash: string } | null; context: { error: string } }
        const form = new URLSearchParams({ data: hex })
        const { data, context } = await ask<Said>(`blockchair/${coin.slug}/push/transaction`, form)
        return data?.transaction_hash ?? context.error
      }
    },
  }
}

for (const coin of [COINS.bitcoin, COINS.litecoin, COINS.dogecoin, COINS.bitcoincash])
  moneyMovesOnce(coin.id, (ask) => person(coin, ask), {
    again: /already in block chain/,
    tooMuch: /min relay fee not met|bad-txns-in-belowout/,
    forged: /mandatory-script-verify-flag-failed/,
  })
