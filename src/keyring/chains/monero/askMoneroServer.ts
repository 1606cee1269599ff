import { backendClient } from '#config/backendClient.ts'
import { fetchReply, jsonBody, type Reply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** A light-wallet server may have to scan before it answers. */
const TIMEOUT_MS = 30_000
const LONGEST_REASON = 140

/** Throws only when no answer comes. The backend's access header goes to no other server. */
export function askMoneroServer(
  base: string,
  path: string,
  body: object,
  fetch: Fetch = serviceFetch.node,
): Promise<Reply> {
  const url = `${base.replace(/\/+$/, '')}/${path}`
  const post = { ...jsonBody(body), headers: backendClient.headersFor(url) }
  return fetchReply(url, { fetch, timeoutMs: TIMEOUT_MS, post })
}

export const reasonOf = ({ status, text }: Reply): string => `(${status}): ${text.slice(0, LONGEST_REASON)}`
