import { backendClient } from '#config/backendClient.ts'
import { GATEWAY_BASE } from '#config/deployment/backend.ts'

import type { SourceEnv } from './SourceAdapter.ts'
import { SourceError } from './SourceError.ts'

interface SourceRequest {
  /** POST when there is a body, else GET. */
  readonly method?: 'GET' | 'POST'
  readonly headers?: Readonly<Record<string, string>>
  /** Sent as JSON. */
  readonly body?: unknown
  readonly timeoutMs?: number
}

/** Without cookies and referrer, and within a time limit that also covers the answer's body. */
export function askSource(
  { fetch }: SourceEnv,
  url: string,
  { body, method = body === undefined ? 'GET' : 'POST', headers, timeoutMs = 20_000 }: SourceRequest = {},
): Promise<Response> {
  return fetch(url, {
    method,
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    signal: AbortSignal.timeout(timeoutMs),
    headers: { ...(body !== undefined && { 'content-type': 'application/json' }), ...headers },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })
}

/** The same, for networks that a page reaches only through the app's backend. */
export function askProxy(env: SourceEnv, path: `/${string}`, request: SourceRequest): Promise<Response> {
  const url = GATEWAY_BASE + path
  return askSource(env, url, {
    ...request,
    headers: { ...backendClient.headersFor(url), ...request.headers },
  })
}

export async function readSourceAnswer(response: Response, name: string): Promise<unknown> {
  const { status } = response
  if (status === 401 || status === 403) throw new SourceError('refused', { name }, { status })
  if (status === 429) throw new SourceError('slow', { name }, { status })
  if (!response.ok) throw new SourceError('status', { name, status }, { status })
  // Read apart from parsing: a body that breaks off is silence, not nonsense.
  const text = await wholeText(response)
  try {
    return JSON.parse(text)
  } catch {
    throw new SourceError('notJson', { name }, { status })
  }
}

/** Anybody can run a server, and one that never stops sending would take all memory. Of such an answer nothing is left. */
const MOST_BYTES = 16 * 1024 * 1024

async function wholeText({ body }: Response): Promise<string> {
  const reader = body?.getReader()
  const decoder = new TextDecoder()
  let text = ''
  let size = 0
  while (reader) {
    const { done, value } = await reader.read()
    if (done) break
    size += value.length
    if (size > MOST_BYTES) {
      void reader.cancel()
      return ''
    }
    text += decoder.decode(value, { stream: true })
  }
  return text + decoder.decode()
}

export const bearer = (token = '') => ({ authorization: `Bearer ${token}` })

/** How many posts to ask a network for that gives at most `most`. */
export const pageSize = (wanted: number, most: number): number =>
  Math.min(Math.max(Math.floor(wanted) || 1, 1), most)
