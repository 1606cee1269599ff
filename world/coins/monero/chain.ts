/*
 * Puts two servers in front of one Monero ledger: a light-wallet server that reads outputs with a
 * view key, and a node that takes transactions and tells their state. Both submit through the same
 * helper, which turns the ledger's errors into reasons. Logging in matters to the chain's own
 * questions about an address, since the ledger needs the view key to find its outputs. The
 * wallet's calls bring address and key along each time.
 */
import { formatUnits, parseUnits } from 'viem'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import type { Service } from '#world/service.ts'
import { createLedger, type MoneroLedger, type Viewer } from './ledger.ts'

const DECIMALS = 12

/** A light-wallet server and a node over one ledger. Ring signatures and sums are checked, range proofs are not. */
export function moneroChain(clock: Clock): Chain {
  const ledger = createLedger(clock)
  /** Who logged in, by address. */
  const viewers = new Map<string, Viewer>()
  const lightWallet = lightWalletServer(ledger, viewers)
  const node = monerod(ledger)
  // Until someone has logged in with the address there is no view key for it, so its history and
  // receipts are empty even if it was paid.
  const outputsOf = (address: string) => {
    const viewer = viewers.get(address)
    return viewer ? ledger.outputsOf(viewer) : []
  }
  return {
    title: 'Monero',
    symbol: 'XMR',
    // The node is asked first, and what it doesn't know falls through to the wallet server. A path
    // known to both would be answered by the node.
    answer: async (asked) => (await node(asked)) ?? lightWallet(asked),
    fund: async (address, amount) => ledger.pay(address, parseUnits(amount, DECIMALS)),
    transaction: async (id) => {
      const found = ledger.find(id)
      return (
        found && {
          failed: false,
          facts: {
            Transaction: id,
            Fee: `${formatUnits(found.fee, DECIMALS)} XMR`,
            Block: found.height === undefined ? 'waiting' : String(found.height),
            Time: new Date(found.atMs).toUTCString(),
          },
        }
      )
    },
    // One transaction can show up under several outputs, as when it spends one and returns change,
    // so ids are made unique.
    transactionsOf: async (address) => [...new Set(outputsOf(address).flatMap(movesOf))].toReversed(),
    received: async (address) => outputsOf(address),
    mining: async (on) => ledger.mining(on),
    mine: async (blocks) => ledger.mine(blocks),
  }
}

type Own = ReturnType<MoneroLedger['outputsOf']>[number]

/**
 * An output that came with A and was spent in B gives A and B; the change from B gives B again.
 */
const movesOf = ({ txId, spentBy }: Own) => [txId, ...spentBy.map((spend) => spend.txId)]
const isSpent = ({ spentBy }: Own) => spentBy.length > 0
/**
 * A string, because JSON can't hold a bigint; no outputs give 0.
 */
const sum = (outputs: readonly Own[]) => outputs.reduce((total, { amount }) => total + amount, 0n).toString()

function lightWalletServer(ledger: MoneroLedger, viewers: Map<string, Viewer>): Service {
  return ({ method, path, body }) => {
    if (method !== 'POST') return undefined
    // The fields of all the wallet's calls in one type; each path reads those it needs.
    const asked = JSON.parse(body) as {
      address?: string
      view_key?: string
      amounts?: string[]
      count?: number
      tx?: string
    }
    const { address = '', view_key: viewKey = '' } = asked
    // Read once, so that the heights in one answer agree with each other.
    const height = ledger.height()
    const scanned = {
      blockchain_height: height,
      scanned_block_height: height,
      scanned_height: height,
      start_height: height - 1,
    }
    switch (path) {
      case '/login':
        // Logging in again replaces the view key kept for the address.
        viewers.set(address, { address, viewKey })
        return Response.json({ new_address: false, generated_locally: true, ...scanned })
      case '/get_address_info': {
        const outputs = ledger.outputsOf({ address, viewKey })
        return Response.json({
          locked_funds: sum(outputs.filter(({ isLocked }) => isLocked)),
          total_received: sum(outputs),
          total_sent: sum(outputs.filter(isSpent)),
          spent_outputs: [],
          ...scanned,
        })
      }
      case '/get_address_txs': {
        const outputs = ledger.outputsOf({ address, viewKey })
        // `index` numbers this list of unique ids, so it holds just within the answer.
        const ids = [...new Set(outputs.flatMap(movesOf))]
        const transactions = ids.map((id, index) => historyEntry(ledger, outputs, id, index))
        return Response.json({ total_received: sum(outputs), transactions, ...scanned })
      }
      case '/get_unspent_outs': {
        // Spent ones are listed too: only the wallet can tell which key image is its own.
        const outputs = ledger.outputsOf({ address, viewKey }).filter(({ isLocked }) => !isLocked)
        // Each output lists the key images of the spends noted for it, which the wallet compares
        // with its own. Locked outputs are left out, as they can't be spent yet.
        return Response.json({
          per_byte_fee: '20000',
          fee_mask: '10000',
          fork_version: 16,
          outputs: outputs.map((output) => ({
            global_index: output.global_index,
            public_key: output.public_key,
            rct: output.rct,
            amount: String(output.amount),
            index: output.index,
            tx_hash: output.txId,
            tx_pub_key: output.txKey.toHex(),
            spend_key_images: output.spentBy.map(({ keyImage }) => keyImage),
            height: output.height,
          })),
        })
      }
      case '/get_random_outs':
        // Each amount asked for gets its own set of decoys, and `count` is the size asked for
        // each.
        return Response.json({
          amount_outs: asked.amounts?.map((amount) => ({ amount, outputs: ledger.decoys(asked.count ?? 0) })),
        })
      case '/submit_raw_tx': {
        // Submitting happens inside this helper: no refusal means that the ledger has taken the
        // transaction.
        const refusal = refusalOf(ledger, asked.tx)
        return refusal === undefined
          ? Response.json({ status: 'OK' })
          : new Response(refusal, { status: 500 })
      }
      default:
        return undefined
    }
  }
}

/**
 * Both sums can be set for one transaction. If an output of 5 is spent in B and 2 come back as
 * change, B shows 2 received and 5 sent, a loss of 3.
 */
function historyEntry(ledger: MoneroLedger, outputs: readonly Own[], id: string, index: number) {
  // No height means that it still waits for a block: it counts as in the mempool, and JSON leaves
  // the height out.
  const { atMs = 0, height } = ledger.find(id) ?? {}
  return {
    id: index,
    hash: id,
    timestamp: new Date(atMs).toISOString(),
    total_received: sum(outputs.filter(({ txId }) => txId === id)),
    total_sent: sum(outputs.filter(({ spentBy }) => spentBy.some(({ txId }) => txId === id))),
    unlock_time: 0,
    height,
    coinbase: false,
    mempool: height === undefined,
  }
}

function monerod(ledger: MoneroLedger): Service {
  return ({ path, body }) => {
    if (path === '/get_height') return Response.json({ height: ledger.height(), status: 'OK' })
    if (path === '/get_transactions') {
      const { txs_hashes: ids } = JSON.parse(body) as { txs_hashes: string[] }
      // Unknown ids become empty lists and vanish here; `missed_tx` names them instead.
      const found = ids.flatMap((id) => ledger.find(id) ?? [])
      return Response.json({
        status: 'OK',
        txs: found.map(({ id, height }) => ({
          tx_hash: id,
          in_pool: height === undefined,
          block_height: height,
        })),
        missed_tx: ids.filter((id) => !ledger.find(id)),
      })
    }
    if (path === '/sendrawtransaction') {
      const reason = refusalOf(ledger, (JSON.parse(body) as { tx_as_hex: string }).tx_as_hex)
      // A refusal is told in the body under a normal HTTP status, unlike the wallet server's 500.
      return Response.json(reason === undefined ? { status: 'OK' } : { status: 'Failed', reason })
    }
    return undefined
  }
}

/**
 * The ledger throws to refuse, and the message becomes the reason; undefined means it was taken.
 * Whatever is thrown ends up as text, so callers needn't catch anything.
 */
function refusalOf(ledger: MoneroLedger, hex = ''): string | undefined {
  try {
    ledger.submit(hex)
    return undefined
  } catch (error) {
    return error instanceof Error ? error.message : String(error)
  }
}
