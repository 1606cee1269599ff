/*
 * Answers requests for status, sending, transactions and addresses out of one ledger, which holds
 * all the state. The path alone decides the branch, and an address is turned into its script first
 * because the ledger looks things up by script. A path that fits no branch gives undefined instead
 * of a response.
 */
import type { Service } from '#world/service.ts'
import { scriptOf } from './coin.ts'
import type { Output } from './decode.ts'
import { type Known, Rejected, type UtxoLedger } from './ledger.ts'

/** The rules that the next Zcash block follows. */
const BRANCH = '37a5165b'

/** What the app's backend has in front of Zcash, below /api. */
export function blockbook(ledger: UtxoLedger): Service {
  return ({ path }) => {
    const height = ledger.height()
    if (path === '/api/' || path === '/api/v2' || path === '/api')
      return Response.json({
        blockbook: { coin: 'Zcash', bestHeight: height, inSync: true },
        backend: { chain: 'main', blocks: height, consensus: { chaintip: BRANCH, nextblock: BRANCH } },
      })
    // '/api/v2/tx/ab' splits into '', 'api', 'v2', 'tx' and 'ab', so the first three are skipped.
    const [, , , kind, id = ''] = path.split('/')
    if (kind === 'sendtx') {
      try {
        const txid = ledger.send(id)
        return txid === undefined ? undefined : Response.json({ result: txid })
      } catch (error) {
        // Only a refusal by the ledger becomes a 400; other errors go on to the caller.
        if (!(error instanceof Rejected)) throw error
        return Response.json({ error: `${error.code}: ${error.message}` }, { status: 400 })
      }
    }
    // With the tip at 105, a transaction in block 103 has 3 confirmations and one in block 105 has
    // 1. Without a height it has 0.
    const confirmations = (at: number | undefined) => (at === undefined ? 0 : Math.max(1, height - at + 1))
    if (kind === 'tx') {
      const found = ledger.known.find(({ txid }) => txid === id)
      return found
        ? Response.json({ txid: id, confirmations: confirmations(found.height) })
        : Response.json({ error: `Transaction '${id}' not found` }, { status: 400 })
    }
    if (kind !== 'address' && kind !== 'utxo') return undefined
    const script = scriptOf(ledger.coin, id)
    if (script === undefined)
      return Response.json({ error: `Invalid address '${id}', checksum mismatch` }, { status: 400 })
    const unspent = ledger.unspent(script)
    if (kind === 'utxo')
      return Response.json(
        unspent.map((one) => ({
          txid: one.txid,
          vout: one.vout,
          value: one.value.toString(),
          height: one.height ?? -1,
          confirmations: confirmations(one.height),
        })),
      )
    /** What these transactions brought the address, less what they took from it. */
    const sum = (list: readonly Known[]) => {
      const own = (all: readonly Output[]) =>
        all.reduce((total, one) => (one.script === script ? total + one.value : total), 0n)
      // Receiving 500 and then spending it with 200 back as change gives 500 + (200 - 500) = 200.
      // The unconfirmed sum can be negative. It leaves as a string because JSON can't hold a
      // bigint.
      return list.reduce((total, { inputs, outputs }) => total + own(outputs) - own(inputs), 0n).toString()
    }
    const all = ledger.of(script)
    return Response.json({
      address: id,
      balance: sum(all.filter((one) => one.height !== undefined)),
      unconfirmedBalance: sum(all.filter((one) => one.height === undefined)),
      txs: all.length,
    })
  }
}
