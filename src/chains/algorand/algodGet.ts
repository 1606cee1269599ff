import { askSoon } from '#chains/askNewest.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { parseExactJson } from '#lib/encoding/exactJson.ts'
import { askInTurn, silentLast } from '#lib/endpoints.ts'
import { fetchReply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'

type Answer = Record<string, unknown>

/** With its 64-bit integers exact. */
export async function algodGet(servers: readonly string[], path: string, fetch?: Fetch): Promise<Answer> {
  return (await askServers(servers, path, false, fetch)) ?? {}
}

/** The same, where HTTP 404 is an answer: null. */
export function algodFind(servers: readonly string[], path: string, fetch?: Fetch): Promise<Answer | null> {
  return askServers(servers, path, true, fetch)
}

function askServers(
  servers: readonly string[],
  path: string,
  notFoundNull: boolean,
  fetch: Fetch = serviceFetch.node,
) {
  const ask = async (server: string) => {
    const { ok, status, text } = await fetchReply(server + path, { fetch, timeoutMs: 8000 })
    if (status === 404 && notFoundNull) return null
    if (!ok) throw new Error(`Algorand node: HTTP ${status}`)
    const answer = parseExactJson(text)
    if (!isRecord(answer)) throw new TypeError('Algorand node: no answer')
    return answer
  }
  return askSoon(silentLast(servers), (order) => askInTurn(order, ask))
}

/** Algorand's services leave out what is 0. */
export const toBigInt = (value: unknown): bigint => asUnits(value) ?? 0n
