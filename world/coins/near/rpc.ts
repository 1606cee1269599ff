/*
 * Answers a NEAR node's JSON-RPC methods from the ledger and the book. Queries read the ledger and
 * attach a fresh block hash; a transaction must name one of those hashes when it is broadcast. A
 * broadcast is decoded and checked, then handed to the book, whose callback executes it and lands
 * the result. `tx` and the broadcast itself then report what landed, both through `outcome`.
 */
import { randomBytes } from 'node:crypto'

import { base58 } from '@scure/base'

import type { Book } from '#world/coins/book.ts'
import { reasonOf } from '#world/coins/journal.ts'
import { Refusal } from '#world/jsonRpc.ts'
import { decodeSigned, listedKey } from './decode.ts'
import type { AccessKey, NearLedger } from './ledger.ts'
import { type Executed, execute, GAS_PRICE, PREPAID_GAS_PRICE, whyInvalid } from './runtime.ts'

export type Named = Record<string, string>

/** An error as NEAR's nodes give it: the cause has a name, and the data tells more. */
const refusal = (cause: string, data: unknown, info: object = {}) =>
  new Refusal(-32000, 'Server error', data, { name: 'HANDLER_ERROR', cause: { name: cause, info } })

export function nearMethods(ledger: NearLedger, book: Book): Record<string, (params: Named) => unknown> {
  // Holds the hashes that `at` gave out; a transaction that names any other is refused as Expired.
  const blockHashes = new Set<string>()
  // Ids that the book has taken but whose callback has not run yet, which `tx` reports as NONE.
  const waiting = new Set<string>()
  const queries = nearQueries(ledger)
  const at = () => {
    const block_hash = base58.encode(randomBytes(32))
    blockHashes.add(block_hash)
    return { block_hash, block_height: book.height() }
  }

  return {
    query: (params) => {
      const { request_type = '', account_id = '' } = params
      const found = queries[request_type]
      if (!found) throw new Refusal(-32602, 'Invalid params')
      if (!ledger.exists(account_id))
        throw refusal('UNKNOWN_ACCOUNT', `account ${account_id} does not exist while viewing`, {
          requested_account_id: account_id,
        })
      // The hash comes along with each answer, so a wallet that looks up its access key gets nonce
      // and block hash in one call.
      return { ...found(account_id, params), ...at() }
    },
    gas_price: () => ({ gas_price: String(GAS_PRICE) }),
    EXPERIMENTAL_protocol_config: () => ({
      chain_id: 'mainnet',
      min_gas_price: String(GAS_PRICE),
      runtime_config: { min_gas_purchase_price: String(PREPAID_GAS_PRICE) },
    }),
    status: () => ({
      chain_id: 'mainnet',
      sync_info: {
        latest_block_height: book.height(),
        latest_block_time: new Date(book.now()).toISOString(),
        syncing: false,
      },
    }),
    block: () => {
      const { block_hash, block_height } = at()
      // The book's clock counts milliseconds, and a block's timestamp is in nanoseconds.
      return { header: { hash: block_hash, height: block_height, timestamp: book.now() * 1_000_000 } }
    },
    validators: () => ({ current_validators: ledger.validators, next_validators: [], epoch_height: 4_000 }),
    tx: ({ tx_hash = '' }) => {
      const found = book.find(tx_hash)
      if (found) return outcome(found)
      if (waiting.has(tx_hash)) return { final_execution_status: 'NONE' }
      throw refusal('UNKNOWN_TRANSACTION', `Transaction ${tx_hash} doesn't exist`, {
        requested_transaction_hash: tx_hash,
      })
    },
    broadcast_tx_commit: async (signed) => {
      const sent = await decodeSigned(Buffer.from(signed as unknown as string, 'base64'))
      const isRecent = blockHashes.has(base58.encode(Uint8Array.from(sent.blockHash)))
      const why = whyInvalid(ledger, sent) ?? (isRecent ? undefined : 'Expired')
      if (why) throw refusal('INVALID_TRANSACTION', { TxExecutionError: { InvalidTxError: why } })
      // Marked before `take`, so that the callback finds the mark to remove whenever it runs.
      waiting.add(sent.id)
      book.take(() => {
        waiting.delete(sent.id)
        // Checked again because the nonce is spent only on execution: of two waiting transactions
        // with the same nonce, the first lands and the second is dropped. `execute` makes no such
        // check itself.
        if (!whyInvalid(ledger, sent)) book.land(execute(ledger, sent))
      })
      // The callback may not have run yet. Then the caller gets a timeout, though the transaction
      // can still land later.
      const found = book.find(sent.id)
      if (!found) throw refusal('TIMEOUT_ERROR', 'Timeout')
      return outcome(found)
    },
  }
}

function nearQueries(ledger: NearLedger): Record<string, (account: string, params: Named) => object> {
  // JSON has no bigint, so the nonce goes out as a number.
  const shown = ({ nonce, permission }: AccessKey) => ({ nonce: Number(nonce), permission })
  return {
    view_account: (account) => ({
      amount: String(ledger.balance(account)),
      locked: '0',
      code_hash: '1'.repeat(32),
      storage_usage: 100 + 82 * Object.keys(ledger.keys(account)).length,
      storage_paid_at: 0,
    }),
    view_access_key: (account, { public_key = '' }) => {
      // `listedKey` brings the requested key to the form under which the ledger keeps it.
      const key = ledger.keys(account)[listedKey(public_key)]
      if (key) return shown(key)
      throw refusal('UNKNOWN_ACCESS_KEY', `access key ${public_key} does not exist while viewing`, {
        public_key,
      })
    },
    view_access_key_list: (account) => ({
      keys: Object.entries(ledger.keys(account)).map(([public_key, key]) => ({
        public_key,
        access_key: shown(key),
      })),
    }),
    call_function: (account, { method_name = '', args_base64 = '' }) => {
      if (!ledger.contracts.has(account))
        throw refusal('NO_CONTRACT_CODE', `Contract code for ${account} has never been observed on the node`)
      // Empty arguments count as an empty object. This stands outside the `try`, so broken JSON is
      // not reported as a contract's panic.
      const args = JSON.parse(Buffer.from(args_base64, 'base64').toString() || '{}') as object
      try {
        return {
          logs: [],
          result: [...Buffer.from(JSON.stringify(ledger.view(account, method_name, args) ?? null))],
        }
      } catch (error) {
        // A panic in a view is a normal result with an `error` field, not a JSON-RPC refusal.
        const panic = JSON.stringify(`panicked at src/lib.rs:1:1:\n${reasonOf(error)}`)
        return {
          logs: [],
          error: `wasm execution failed with error: HostError(GuestPanic { panic_msg: ${panic} })`,
        }
      }
    },
  }
}

/**
 * A token transfer has the holder in `to` and the contract in `asset`, and the transaction was
 * addressed to the contract, so `asset` comes first.
 */
function outcome({ id, from, to, asset, failed, value, logs = [] }: Omit<Executed, 'deposit'>): object {
  const Failure = { ActionError: { index: 0, kind: { FunctionCallError: { ExecutionError: failed } } } }
  // The value is JSON in base64: the string "5", quotes included, becomes IjUi. An undefined value
  // gives no JSON at all, hence the fallback to empty text.
  const SuccessValue = Buffer.from(JSON.stringify(value) ?? '').toString('base64')
  return {
    final_execution_status: 'FINAL',
    status: failed === undefined ? { SuccessValue } : { Failure },
    transaction: { hash: id, signer_id: from, receiver_id: asset ?? to },
    receipts_outcome: logs.map(({ contract, text }) => ({
      outcome: { executor_id: contract, logs: [text], status: { SuccessValue: '' } },
    })),
  }
}
