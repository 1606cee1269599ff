import { isRecord } from '#lib/isRecord.ts'

import { fetchJson, type HttpOptions } from './fetchJson.ts'

/** The node understood the call and refused it. */
export class JsonRpcError extends Error {
  override readonly name = 'JsonRpcError'
  readonly code: number | undefined
  /** The node's whole answer: networks say more in fields of their own. */
  readonly details: Readonly<Record<string, unknown>>

  constructor(details: Readonly<Record<string, unknown>>) {
    const { message, code } = details
    super(typeof message === 'string' && message ? message : 'rpc error')
    this.code = typeof code === 'number' ? code : undefined
    this.details = details
  }
}

/** Calls a method of a node (JSON-RPC 2.0). Its result comes back as it is: check it before use. */
export async function jsonRpc(
  url: string,
  method: string,
  params: unknown,
  options: Omit<HttpOptions, 'body'>,
): Promise<unknown> {
  const answer = await fetchJson(url, { ...options, body: { jsonrpc: '2.0', id: 1, method, params } })
  if (isRecord(answer) && isRecord(answer['error'])) throw new JsonRpcError(answer['error'])
  if (!isRecord(answer) || !('result' in answer)) throw new TypeError('bad response')
  return answer['result']
}
