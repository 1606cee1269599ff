import { askSoon } from '#chains/askNewest.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { askInTurn, silentLast } from '#lib/endpoints.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'

/** Errors about what was asked. Any other ("tooBusy", "noNetwork") is about the server. */
const ANSWERS = ['actNotFound', 'txnNotFound', 'invalidTransaction']

/** The `result` of the first server that has one; it may hold one of the errors above. Throws when none answers. */
export function xrpRpc(method: string, params: object, fetch?: Fetch): Promise<Record<string, unknown>> {
  const ask = (server: string) => askXrpServer(server, method, params, fetch)
  return askSoon(silentLast(chainNodes.xrp), (order) => askInTurn(order, ask))
}

export async function askXrpServer(
  server: string,
  method: string,
  params: object,
  fetch: Fetch = serviceFetch.node,
) {
  const { result } = asRecord(await fetchJson(server, { fetch, body: { method, params: [params] } }))
  if (!isRecord(result)) throw new Error('XRP RPC failed: no result')
  const error = asText(result['error'])
  if (error && !ANSWERS.includes(error)) throw new Error(`XRP RPC failed: ${error}`)
  return result
}
