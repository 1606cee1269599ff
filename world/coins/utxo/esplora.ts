/*
 * Answers explorer requests about the tip, transactions and addresses from one ledger, and passes
 * raw transactions on to it. Small helpers shape outputs, statuses and whole transactions, so that
 * the same thing looks alike in each answer. Sums are made in bigint and become plain numbers only
 * on the way out. Paths that fit nothing give undefined.
 */
import type { Service } from '#world/service.ts'
import { addressOf, scriptOf } from './coin.ts'
import type { Output } from './decode.ts'
import { Rejected, type Known, type Unspent, type UtxoLedger } from './ledger.ts'

/** Bitcoin's explorer, below /api. */
export function esplora(ledger: UtxoLedger): Service {
  // The list is taken once, so a new transaction is found below only if the ledger adds it to this
  // same array.
  const { coin, known } = ledger
  const text = (said: unknown, status = 200) => new Response(String(said), { status })
  // Unconfirmed entries carry no block fields at all. The block time here is the ledger's current
  // time in seconds.
  const statusOf = ({ height }: Pick<Unspent, 'height'>) =>
    height === undefined
      ? { confirmed: false }
      : {
          confirmed: true,
          block_height: height,
          block_hash: blockHash(height),
          block_time: ledger.now() / 1_000,
        }
  const show = ({ script, value }: Output) => ({
    scriptpubkey: script,
    scriptpubkey_address: addressOf(coin, script),
    value: Number(value),
  })
  // The status is spread first so that the transaction's own time, rounded down to seconds,
  // replaces the current time.
  const told = (one: Known) => ({
    txid: one.txid,
    size: one.size,
    fee: Number(sum(one.inputs) - sum(one.outputs)),
    vin: one.inputs.map((input) => ({ txid: input.txid, vout: input.vout, prevout: show(input) })),
    vout: one.outputs.map(show),
    status: { ...statusOf(one), ...(one.height ? { block_time: Math.floor(one.atMs / 1_000) } : {}) },
  })

  return ({ method, path, body }) => {
    // '/api/address/X/txs/chain/L' gives kind 'address', id 'X', what 'txs', detail 'chain' and
    // last 'L'.
    const [, , kind, id = '', what, detail, last] = path.split('/')
    // Has to stand before the lookup of the same kind, which would answer a posted transaction
    // with 404.
    if (kind === 'tx' && method === 'POST') {
      try {
        const txid = ledger.send(body.trim())
        return txid === undefined ? undefined : text(txid)
      } catch (error) {
        if (!(error instanceof Rejected)) throw error
        const { code, message } = error
        return text(`sendrawtransaction RPC error: ${JSON.stringify({ code, message })}`, 400)
      }
    }
    if (kind === 'fee-estimates') return Response.json({ 1: 6.2, 2: 5.1, 3: 4.4, 6: 3.1, 144: 1.1, 504: 1 })
    if (kind === 'blocks' && id === 'tip')
      return text(what === 'height' ? ledger.height() : blockHash(ledger.height()))
    if (kind === 'tx') {
      const found = known.find((one) => one.txid === id)
      if (!found) return text('Transaction not found', 404)
      if (what === 'hex') return text(found.hex)
      return Response.json(what === 'status' ? statusOf(found) : told(found))
    }
    if (kind !== 'address') return undefined
    const script = scriptOf(coin, id)
    if (script === undefined) return text('Invalid Bitcoin address', 400)
    const all = ledger.of(script)
    if (what === 'utxo')
      return Response.json(
        ledger.unspent(script).map((one) => ({
          txid: one.txid,
          vout: one.vout,
          value: Number(one.value),
          status: statusOf(one),
        })),
      )
    // If the last one seen is at index 24, the page starts at 25. An id that isn't in the list
    // gives -1 + 1 = 0, the first page again.
    if (what === 'txs') {
      // Pages of 25; the next one follows the last transaction of this one.
      const from = detail === 'chain' ? all.findIndex(({ txid }) => txid === last) + 1 : 0
      return Response.json(all.slice(from, from + 25).map(told))
    }
    if (what !== undefined) return undefined
    // Having a height or not splits the list, so each transaction counts in exactly one of the
    // two.
    return Response.json({
      address: id,
      chain_stats: stats(
        script,
        all.filter(({ height }) => height !== undefined),
      ),
      mempool_stats: stats(
        script,
        all.filter(({ height }) => height === undefined),
      ),
    })
  }
}

const sum = (list: readonly Output[]) => list.reduce((total, { value }) => total + value, 0n)
/**
 * The height in hex, padded to 64 digits: 255 becomes 62 zeros and 'ff'. Different heights thus
 * never share a hash.
 */
const blockHash = (height: number) => height.toString(16).padStart(64, '0')

/**
 * Counts outputs, not net amounts. Receiving 500 and spending it with 200 back as change gives 2
 * funded for 700 and 1 spent for 500; the difference, 200, is the balance.
 */
function stats(script: string, transactions: readonly Known[]): object {
  const own = (list: readonly Output[]) => list.filter((one) => one.script === script)
  const [funded, spent] = [
    own(transactions.flatMap(({ outputs }) => outputs)),
    own(transactions.flatMap(({ inputs }) => inputs)),
  ]
  return {
    funded_txo_count: funded.length,
    funded_txo_sum: Number(sum(funded)),
    spent_txo_count: spent.length,
    spent_txo_sum: Number(sum(spent)),
    tx_count: transactions.length,
  }
}
