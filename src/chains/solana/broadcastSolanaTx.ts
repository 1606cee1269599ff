import type { ChainDescriptor } from '#core/chains/chains.ts'
import { SolBroadcastRejected } from '#chains/errors.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { silentLast } from '#lib/endpoints.ts'
import { isRecord } from '#lib/isRecord.ts'

import { ALL_FAILED, SOLANA_SEND_TIMEOUT_MS, solanaPost } from './solanaRpc.ts'

export interface SendOptions {
  readonly encoding: 'base64'
  readonly preflightCommitment: string
  readonly skipPreflight?: boolean
}

const ALREADY_PROCESSED = /already been processed|AlreadyProcessed/i
const SIMULATION_FAILED_CODE = -32002
const REFUSED = /transaction simulation failed|blockhash not found|signature verification fail/i

/**
 * Gives the transaction to the first node that takes it, and answers with its signature. Throws `SolBroadcastRejected`
 * only when every node refused it outright; after any other error it may have been sent. `known` is the transaction's
 * own signature.
 */
export async function sendSolanaTransaction(
  urls: readonly string[],
  transactionB64: string,
  known?: string,
  options: SendOptions = { encoding: 'base64', preflightCommitment: 'confirmed', skipPreflight: false },
): Promise<string> {
  let last = ALL_FAILED
  let maybeSent = urls.length === 0
  for (const url of urls) {
    const answer = await ask(url, [transactionB64, options])
    if (answer.signature) return answer.signature
    last = answer.said
    if (ALREADY_PROCESSED.test(last) && known) return known
    if (!answer.refused || ALREADY_PROCESSED.test(last)) maybeSent = true
  }
  throw maybeSent ? new Error(last) : new SolBroadcastRejected(last)
}

export function broadcastSolanaTx(chain: ChainDescriptor, transactionB64: string): Promise<string> {
  return sendSolanaTransaction(silentLast(chain.rpcs), transactionB64, firstSignature(transactionB64), {
    encoding: 'base64',
    preflightCommitment: 'confirmed',
  })
}

interface Answer {
  signature?: string
  said: string
  /** The node looked at the transaction and didn't take it. */
  refused: boolean
}

async function ask(url: string, params: unknown): Promise<Answer> {
  let answer: unknown
  try {
    const body = { jsonrpc: '2.0', id: 1, method: 'sendTransaction', params }
    answer = await solanaPost(url, body, SOLANA_SEND_TIMEOUT_MS)
  } catch (error) {
    return { said: error instanceof Error ? error.message : String(error), refused: false }
  }
  const { error, result } = (isRecord(answer) ? answer : {}) as { error?: unknown; result?: unknown }
  if (error) {
    const { code, message } = (isRecord(error) ? error : {}) as { code?: unknown; message?: unknown }
    const said = typeof message === 'string' ? message : JSON.stringify(error)
    return { said, refused: code === SIMULATION_FAILED_CODE || REFUSED.test(said) }
  }
  if (typeof result === 'string' && result) return { signature: result, said: '', refused: false }
  return { said: 'the RPC returned no signature', refused: false }
}

/** Base58. The signatures stand first: their count in one byte, then 64 bytes each. */
function firstSignature(transactionB64: string): string | undefined {
  const bytes = base64ToBytes(transactionB64)
  const count = bytes[0] ?? 0
  return bytes.length > 65 && count >= 1 && count <= 127 ? bytesToBase58(bytes.subarray(1, 65)) : undefined
}
