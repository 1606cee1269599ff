import { asText } from '#lib/asValue.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { nearQuery } from './nearRpc.ts'

const PANIC = /panic_msg: "(?:panicked at [^":]+:\d+:\d+:\\n)?([^"]*)"/

/** Unchecked JSON. A panic throws "contract.method: reason". */
export async function nearViewCall(
  contractId: string,
  methodName: string,
  args: object,
  fetch?: Fetch,
): Promise<unknown> {
  const params = {
    account_id: contractId,
    method_name: methodName,
    args_base64: bytesToBase64(utf8ToBytes(JSON.stringify(args))),
  }
  const answer = await nearQuery('call_function', params, readAnswer, fetch)
  if ('bytes' in answer) return JSON.parse(bytesToUtf8(answer.bytes))
  const reason = PANIC.exec(answer.error)?.[1] ?? answer.error
  throw new Error(`${contractId}.${methodName}: ${reason.slice(0, 200)}`)
}

function readAnswer({ result, error }: Record<string, unknown>): { bytes: Uint8Array } | { error: string } {
  if (Array.isArray(result)) return { bytes: Uint8Array.from(result, Number) }
  if (asText(error)) return { error: asText(error) }
  throw new TypeError('NEAR RPC: empty result')
}
