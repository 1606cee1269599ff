import { TransientRouteError } from '#chains/errors.ts'
import { asRecord } from '#lib/asValue.ts'
import { parseExactJson, stringifyExactJson } from '#lib/encoding/exactJson.ts'

/** For callers that ask a provider directly, without the engine's deadline. */
const TIMEOUT_MS = 10_000

export interface Question {
  readonly signal?: AbortSignal | undefined
  /** Fields without a value are left out. */
  readonly query?: Readonly<Record<string, string | number | bigint | null | undefined>>
  /** Sent as JSON, with POST. */
  readonly body?: unknown
  readonly headers?: Readonly<Record<string, string>>
}

export function requestOf(url: string, { signal, query, body, headers }: Question): [string, RequestInit] {
  const fields = Object.entries(query ?? {}).flatMap(([name, value]) =>
    value === undefined || value === null ? [] : [[name, String(value)] as [string, string]],
  )
  const init = {
    signal: signal ?? AbortSignal.timeout(TIMEOUT_MS),
    headers: {
      accept: 'application/json',
      ...(body !== undefined && { 'content-type': 'application/json' }),
      ...headers,
    },
    ...(body !== undefined && { method: 'POST', body: stringifyExactJson(body) }),
  }
  return [query ? `${url}?${new URLSearchParams(fields).toString()}` : url, init]
}

/** An answer without success has no fields. */
export async function readAnswer(provider: string, response: Response): Promise<Record<string, unknown>> {
  if (!response.ok) return {}
  const text = await response.text().catch(() => {
    throw new TransientRouteError(provider, 'network')
  })
  try {
    return asRecord(parseExactJson(text))
  } catch {
    throw new TransientRouteError(provider, 'bad json')
  }
}
