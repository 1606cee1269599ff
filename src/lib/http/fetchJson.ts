import type { Fetch } from './serviceFetch.ts'

export interface HttpOptions {
  /** `serviceFetch.market` and the like, as the client was given it. */
  fetch: Fetch
  /** For the whole answer, not only its beginning. */
  timeoutMs?: number
  signal?: AbortSignal | undefined
  headers?: Readonly<Record<string, string>>
  /** Sent as JSON, with POST. */
  body?: unknown
  /** Custom JSON parser, for integers above 2^53. */
  parse?: (text: string) => unknown
}

/** The service answered with a status other than success. */
export class HttpError extends Error {
  override readonly name = 'HttpError'
  readonly status: number
  /** What came with it, often the reason. */
  readonly text: string

  constructor(status: number, text: string) {
    super(`HTTP ${status}`)
    this.status = status
    this.text = text
  }
}

/** The answer as it came: check it before use. Throws `HttpError`, and a `TimeoutError` after 10 seconds by default. */
export async function fetchJson(
  url: string,
  { fetch, timeoutMs = 10_000, signal, headers, body, parse = JSON.parse }: HttpOptions,
): Promise<unknown> {
  const limit = AbortSignal.timeout(timeoutMs)
  const response = await fetch(url, {
    signal: signal ? AbortSignal.any([signal, limit]) : limit,
    headers: {
      accept: 'application/json',
      ...(body !== undefined && { 'content-type': 'application/json' }),
      ...headers,
    },
    ...(body !== undefined && { method: 'POST', body: JSON.stringify(body) }),
  })
  const text = await response.text()
  if (!response.ok) throw new HttpError(response.status, text)
  return parse(text)
}
