import type { ChatMessage } from '#agent/backend/agentBackend.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

export interface CloudRequest {
  readonly providerId: string
  readonly model: string
  readonly apiKey: string
  readonly base: string
  readonly messages: readonly ChatMessage[]
  readonly fetch: Fetch
  readonly signal: AbortSignal
  /** Called whenever bytes arrive. */
  readonly heard: () => void
}

export function post(
  { base, fetch, signal }: CloudRequest,
  path: string,
  headers: Record<string, string>,
  body: object,
): Promise<Response> {
  return fetch(base + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify(body),
    signal,
    // A redirect would carry the key and the conversation to another host.
    redirect: 'error',
  })
}

/** The JSON payloads of a stream of server-sent events, up to `[DONE]`. Others are skipped. */
export async function* events(
  { heard }: CloudRequest,
  body: NonNullable<Response['body']>,
): AsyncGenerator<Record<string, unknown>> {
  const reader = body.pipeThrough(new TextDecoderStream()).getReader()
  let unfinished = ''
  for (let done = false; !done;) {
    const read = await reader.read()
    heard()
    done = read.done
    const lines = (unfinished + (read.value ?? '\n')).split('\n')
    unfinished = lines.pop() ?? ''
    for (const line of lines) {
      const payload = /^data:\s*(.*)$/s.exec(line.trim())?.[1]
      if (payload === '[DONE]') return
      if (payload) yield asRecord(attempt((): unknown => JSON.parse(payload)))
    }
  }
}

/** The provider's own reason, for a sentence that names it as such. It may repeat a rejected key. */
export function reasonText({ apiKey }: CloudRequest, text: string, max: number): string {
  return text.replaceAll(apiKey, '…').slice(0, max)
}
