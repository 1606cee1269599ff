import { starknet } from '#config/deployment/starknet.ts'
import { askHedged, noteOvertaken, silentLast } from '#lib/endpoints.ts'
import { JsonRpcError, jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

export const STARKNET_RPCS: readonly string[] = starknet.nodes

export const CONTRACT_NOT_FOUND = 20
export const BLOCK_NOT_FOUND = 24
export const TRANSACTION_NOT_FOUND = 29
/** The chain's own errors have codes above 0. All others are about one node: too many requests, or a method that it lacks. */
const isAboutNode = ({ code }: JsonRpcError) => code !== undefined && code < 0

/** The chain's answer. Its message is the node's text. */
export class StarknetRpcError extends Error {
  override readonly name = 'StarknetRpcError'
  readonly code: number | undefined
  readonly data: unknown

  constructor({ code, message, details: { data } }: JsonRpcError) {
    const detail =
      typeof data === 'string' ? data : data && typeof data === 'object' ? JSON.stringify(data) : ''
    super(detail ? `${message}: ${detail.slice(0, 400)}` : message)
    this.code = code
    this.data = data
  }
}

export const hasCode = (error: unknown, code: number): boolean =>
  error instanceof StarknetRpcError && error.code === code

/** A read, hedged over the nodes. `parse` runs for each node, so an unusable answer moves on to the next. */
export function starknetRpc<Result>(
  method: string,
  params: unknown,
  parse: (result: unknown) => Result,
  fetch?: Fetch,
): Promise<Result> {
  return askHedged(
    silentLast(STARKNET_RPCS),
    noteOvertaken(async (url, signal) => parse(await askStarknetNode(url, method, params, fetch, signal))),
    {
      isFinal: (error) => error instanceof StarknetRpcError,
    },
  )
}

export function askStarknetNode(
  url: string,
  method: string,
  params: unknown,
  fetch: Fetch = serviceFetch.node,
  signal?: AbortSignal,
): Promise<unknown> {
  return jsonRpc(url, method, params, { fetch, signal }).catch((error: unknown) => {
    throw error instanceof JsonRpcError && !isAboutNode(error) ? new StarknetRpcError(error) : error
  })
}
