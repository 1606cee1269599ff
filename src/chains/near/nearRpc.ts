import { askNewest } from '#chains/askNewest.ts'
import { near } from '#config/deployment/near.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { parseExactJson } from '#lib/encoding/exactJson.ts'
import { askHedged, noteOvertaken } from '#lib/endpoints.ts'
import { JsonRpcError, jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { NearRpcError, NearUnknownAccessKey, NearUnknownAccount } from './nearErrors.ts'

export const NEAR_RPCS: readonly string[] = near.nodes
export const NEAR_READ_TIMEOUT_MS = 8000
export const NEAR_HEDGE_MS = 1200

const FINAL_CAUSE = /^(?:NO_CONTRACT_CODE|CONTRACT_EXECUTION_ERROR|INVALID_[A-Z_]+)$/

/** A read, hedged over the nodes. `parse` runs for each node, so an unusable answer moves on to the next. */
export function nearRpcCall<Result>(
  method: string,
  params: unknown,
  parse: (result: unknown) => Result,
  fetch: Fetch = serviceFetch.node,
): Promise<Result> {
  return raceNearRpc(
    async (url, signal) => parse(await nearRpcAttempt(url, method, params, { fetch, signal })),
    fetch,
  )
}

export function raceNearRpc<Result>(
  ask: (url: string, signal: AbortSignal) => Promise<Result>,
  fetch: Fetch,
): Promise<Result> {
  const timeOf = async (url: string) => {
    const { sync_info } = asRecord(await nearRpcAttempt(url, 'status', [], { fetch }))
    return Date.parse(asText(asRecord(sync_info)['latest_block_time']))
  }
  // A payment is given to one node after another, and would wait for a slow one.
  return askNewest(NEAR_RPCS, timeOf, (order) =>
    askHedged(order, noteOvertaken(ask), { hedgeMs: NEAR_HEDGE_MS, isFinal: isFinalNearError }),
  )
}

export async function nearRpcAttempt(
  url: string,
  method: string,
  params: unknown,
  options: { fetch: Fetch; signal?: AbortSignal; timeoutMs?: number },
): Promise<unknown> {
  try {
    return await jsonRpc(url, method, params, {
      timeoutMs: NEAR_READ_TIMEOUT_MS,
      parse: parseExactJson,
      ...options,
    })
  } catch (error) {
    throw error instanceof JsonRpcError ? nodeError(error.details) : error
  }
}

/** Whether every other node would give the same answer. */
export function isFinalNearError(error: unknown): boolean {
  if (error instanceof NearRpcError) return FINAL_CAUSE.test(error.causeName)
  return error instanceof NearUnknownAccount || error instanceof NearUnknownAccessKey
}

function nodeError({ cause, message, data }: Readonly<Record<string, unknown>>): Error {
  const { name, info } = asRecord(cause)
  if (name === 'UNKNOWN_ACCESS_KEY') return new NearUnknownAccessKey()
  // Old nodes name no cause. One that does may say "does not exist" of a block, a transaction or a contract's pool.
  if (name === 'UNKNOWN_ACCOUNT' || (!name && /does not exist/i.test(asText(data))))
    return new NearUnknownAccount()
  return new NearRpcError(asText(name), asText(message), data ?? info)
}

/** A `query` at final finality. */
export function nearQuery<Result>(
  requestType: string,
  params: object,
  parse: (result: Record<string, unknown>) => Result,
  fetch?: Fetch,
): Promise<Result> {
  const query = { request_type: requestType, finality: 'final', ...params }
  return nearRpcCall('query', query, (result) => parse(asRecord(result)), fetch)
}
