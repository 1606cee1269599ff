/*
 * Serves chain height, sending, transactions and address summaries from one ledger, wrapping each
 * answer in the same data and context envelope. Sending and stats are matched by the whole path,
 * everything else by its segments. Unknown paths give undefined.
 */
import type { Service } from '#world/service.ts'
import { scriptOf } from './coin.ts'
import { Rejected, type UtxoLedger } from './ledger.ts'

/** The explorer that serves the whole family, below the coin's name. */
export function blockchair(ledger: UtxoLedger): Service {
  const { coin } = ledger
  const ok = (data: object) => Response.json({ data, context: { code: 200, state: ledger.height() } })
  // The code goes into both the envelope and the HTTP status, so the two can't disagree.
  const no = (code: number, error: string) =>
    Response.json({ data: null, context: { code, error } }, { status: code })

  return ({ method, path, body, query }) => {
    const [, kind, what, id = ''] = path.split('/')
    // Blocks count from 0, so there is one more of them than the best height.
    if (path === '/stats') return ok({ best_block_height: ledger.height(), blocks: ledger.height() + 1 })
    if (path === '/push/transaction' && method === 'POST') {
      try {
        const txid = ledger.send(new URLSearchParams(body).get('data') ?? '')
        return txid === undefined ? undefined : ok({ transaction_hash: txid })
      } catch (error) {
        if (!(error instanceof Rejected)) throw error
        return no(400, `Invalid transaction. Error: ${error.message}`)
      }
    }
    if (what === 'transaction') {
      const found = ledger.known.find(({ txid }) => txid === id)
      // An unknown transaction is a success with empty data here, not an error status.
      if (!found) return ok({})
      if (kind === 'raw') return ok({ [id]: { raw_transaction: found.hex } })
      return ok({ [id]: { transaction: { hash: id, block_id: found.height ?? -1, size: found.size } } })
    }
    if (kind !== 'dashboards' || what !== 'address') return undefined
    const script = scriptOf(coin, id)
    if (script === undefined) return no(404, 'Wrong address format')
    const unspent = ledger.unspent(script)
    // Summed before the list is cut below, so the balance covers outputs that the limit leaves
    // out.
    const balance = unspent.reduce((total, { value }) => total + value, 0n)
    // The last number of the list is the one for outputs: '10,50' gives 50, '5' gives 5, and no
    // limit gives 100.
    const limit = Number(query.get('limit')?.split(',').at(-1) ?? 100)
    return ok({
      [id]: {
        address: {
          script_hex: script,
          balance: Number(balance),
          transaction_count: ledger.of(script).length,
        },
        transactions: ledger.of(script).map(({ txid }) => txid),
        utxo: unspent.slice(0, limit).map((one) => ({
          block_id: one.height ?? -1,
          transaction_hash: one.txid,
          index: one.vout,
          value: Number(one.value),
        })),
      },
    })
  }
}
