import { attempt } from '#lib/attempt.ts'

import { HttpError } from './fetchJson.ts'
import type { Fetch } from './serviceFetch.ts'

export interface Reply {
  readonly ok: boolean
  readonly status: number
  readonly text: string
  /** `undefined` when the text is no JSON. */
  readonly json: unknown
}

export interface ReplyOptions {
  fetch: Fetch
  timeoutMs?: number
  /** Makes it a POST. */
  post?: { type: string; body: BodyInit; headers?: Readonly<Record<string, string>> }
}

/** For what `fetchJson` can't do: other bodies than JSON, and error statuses that are answers. Throws only on silence. */
export async function fetchReply(
  url: string,
  { fetch, timeoutMs = 15_000, post }: ReplyOptions,
): Promise<Reply> {
  const response = await fetch(url, {
    signal: AbortSignal.timeout(timeoutMs),
    ...(post && { method: 'POST', headers: { 'content-type': post.type, ...post.headers }, body: post.body }),
  })
  const text = await response.text()
  return { ok: response.ok, status: response.status, text, json: attempt((): unknown => JSON.parse(text)) }
}

export const jsonBody = (value: unknown) => ({ type: 'application/json', body: JSON.stringify(value) })

export const formBody = (fields: Record<string, string>) => ({
  type: 'application/x-www-form-urlencoded',
  body: new URLSearchParams(fields).toString(),
})

/** The JSON of a successful reply; throws `HttpError` for any other. */
export function jsonOf({ ok, status, text, json }: Reply): unknown {
  if (!ok) throw new HttpError(status, text)
  return json
}
