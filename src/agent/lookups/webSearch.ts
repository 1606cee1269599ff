import { sanitizeUntrusted, untrustedBlock } from '#agent/prompt/framing.ts'
import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { HttpError, fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'

import type { Lookup } from './lookup.ts'

export const lookUp: Lookup = async ({ query = '' }) => {
  const answer = await search(query)
  if (!answer) return 'Web search failed — network error.'
  if (answer['error'])
    return `Web search unavailable (${sanitizeUntrusted(asText(answer['error']) || 'error', 120)}).`
  const results = asList(answer['results']).slice(0, 5).map(asRecord)
  if (results.length === 0) return `No web results for "${query}".`
  const lines = results.map(
    ({ title, snippet, url }, at) =>
      `${at + 1}. ${sanitizeUntrusted(asText(title), 120)} — ${sanitizeUntrusted(asText(snippet), 300)} (${asText(url)})`,
  )
  return `${untrustedBlock('web search', lines.join('\n'))}\nCite the source URL when you use a result.`
}

/** Not through `backendClient`: this path takes no access header. */
async function search(query: string): Promise<Record<string, unknown> | undefined> {
  const url = `${GATEWAY_BASE}/websearch?${new URLSearchParams({ q: query })}`
  try {
    return asRecord(await fetchJson(url, { fetch: serviceFetch.backend, timeoutMs: 20_000 }))
  } catch (error) {
    if (!(error instanceof HttpError)) return undefined
    const body = asRecord(attempt((): unknown => JSON.parse(error.text)))
    return { error: asText(body['error']) || String(error.status) }
  }
}
