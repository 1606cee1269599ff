import { askNewest, askSoon } from '#chains/askNewest.ts'
import { askInTurn, type EndpointRule, noteSilence } from '#lib/endpoints.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { jsonRpc } from '#lib/http/jsonRpc.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'

import { readSolanaClock } from './solanaClock.ts'

export const SOLANA_READ_TIMEOUT_MS = 12_000
export const SOLANA_SEND_TIMEOUT_MS = 20_000

export const ALL_FAILED = 'all Solana RPCs failed'

/** Posts a call to a node. Throws "HTTP " and the status, or says that time ran out. */
export async function solanaPost(url: string, body: unknown, timeoutMs: number): Promise<unknown> {
  try {
    return await fetchJson(url, { body, timeoutMs, fetch: serviceFetch.node })
  } catch (error) {
    if (!(error instanceof Error && error.name === 'TimeoutError')) throw error
    noteSilence(url)
    throw new Error('Solana RPC timed out')
  }
}

/** The result of the first node that answers without an error; check it before use. */
export async function solanaRpc(urls: readonly string[], method: string, params: unknown): Promise<unknown> {
  if (urls.length === 0) throw new Error(ALL_FAILED)
  // Invalid parameters are invalid on every node: don't try the next.
  const isFinal = (error: unknown) => error instanceof Error && /^invalid param/i.test(error.message)
  return askSolana(urls, (url) => call(url, method, params), { isFinal })
}

/** Asks one node after another, last those that were silent or have stopped. */
export function askSolana<Answer>(
  urls: readonly string[],
  ask: (url: string) => Promise<Answer>,
  { fetch = serviceFetch.node, ...rule }: EndpointRule & { readonly fetch?: Fetch } = {},
): Promise<Answer> {
  const timeOf = async (url: string) =>
    1000 * (await readSolanaClock((method, params) => jsonRpc(url, method, params, { fetch })))
  return askNewest(urls, timeOf, (order) => askSoon(order, (nodes) => askInTurn(nodes, ask, rule)))
}

async function call(url: string, method: string, params: unknown): Promise<unknown> {
  const answer = await solanaPost(url, { jsonrpc: '2.0', id: 1, method, params }, SOLANA_READ_TIMEOUT_MS)
  if (!isRecord(answer)) throw new Error('Solana RPC error')
  const { error, result } = answer as { error?: { message?: unknown }; result?: unknown }
  if (error) throw new Error(typeof error.message === 'string' ? error.message : 'Solana RPC error')
  return result
}
