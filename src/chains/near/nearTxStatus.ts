import { explorers } from '#config/deployment/explorers.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { stringifyExactJson } from '#lib/encoding/exactJson.ts'
import { bytesToUtf8 } from '#lib/encoding/utf8.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { NearRpcError } from './nearErrors.ts'
import { nearRpcAttempt, raceNearRpc } from './nearRpc.ts'

export interface NearTxResult {
  /** The JSON of the chain's reason, when the transaction failed: outside text. */
  readonly failure?: string
  /** What the last action returned, usually JSON. */
  readonly value?: string
}

const EXECUTED: readonly unknown[] = [undefined, 'EXECUTED_OPTIMISTIC', 'EXECUTED', 'FINAL']

export function nearExplorerTx(hash: string): string {
  return explorers.near.page.replace('{id}', encodeURIComponent(hash))
}

/** "missing" when a node doesn't know the hash and no other does. Throws when none gave a usable answer. */
export async function getNearTxStatus(
  hash: string,
  signerId: string,
  fetch: Fetch = serviceFetch.node,
): Promise<NearTxResult | 'pending' | 'missing'> {
  const params = { tx_hash: hash, sender_account_id: signerId, wait_until: 'NONE' }
  let isUnknown = false
  try {
    return await raceNearRpc(async (url, signal) => {
      const answer = await nearRpcAttempt(url, 'tx', params, { fetch, signal }).catch((error: unknown) => {
        isUnknown ||= error instanceof NearRpcError && error.causeName === 'UNKNOWN_TRANSACTION'
        throw error
      })
      return readNearOutcome(answer, hash)
    })
  } catch (error) {
    if (isUnknown) return 'missing'
    throw error
  }
}

/** Reads the answer of `tx` or `broadcast_tx_commit`. Throws unless it is about this hash. */
export function readNearOutcome(answer: unknown, hash: string): NearTxResult | 'pending' {
  const { transaction, status, final_execution_status: stage } = asRecord(answer)
  // Until it has executed, a node names only the stage.
  if (transaction === undefined && !EXECUTED.includes(stage)) return 'pending'
  if (asRecord(transaction)['hash'] !== hash)
    throw new TypeError('NEAR RPC: an answer about another transaction')
  const { Failure: failure, SuccessValue: success } = asRecord(status)
  if (!EXECUTED.includes(stage) || (failure ?? success ?? undefined) === undefined) return 'pending'
  if (failure) return { failure: stringifyExactJson(failure).slice(0, 300) }
  const value = attempt(() => bytesToUtf8(base64ToBytes(asText(success))))
  return value ? { value } : {}
}
