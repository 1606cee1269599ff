import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

const LIST_TTL_MS = 300_000
const TIMEOUT_MS = 15_000
const TOKEN_LIST = /\/intents\/v0\/tokens(?:\?.*)?$/

interface Answer {
  readonly status: number
  readonly body: string
}

let cached: (Answer & { readonly atMs: number }) | undefined
let inFlight: Promise<Answer> | undefined

/** A `fetch` that asks for the token list at most once in five minutes, and never twice at the same time. */
export const intentsListFetch: Fetch = async (input, init) => {
  const { url, method } = input instanceof Request ? input : { url: String(input), method: 'GET' }
  if ((init?.method ?? method).toUpperCase() !== 'GET' || !TOKEN_LIST.test(url))
    return serviceFetch.backend(input, init)
  const { status, body } =
    cached && Date.now() - cached.atMs < LIST_TTL_MS
      ? cached
      : await (inFlight ??= readList(input, init).finally(() => (inFlight = undefined)))
  return new Response(body || null, { status, headers: { 'content-type': 'application/json' } })
}

/** Shared by all who wait, so no caller's signal may end it. */
async function readList(...[input, init]: Parameters<Fetch>): Promise<Answer> {
  const response = await serviceFetch.backend(input, { ...init, signal: AbortSignal.timeout(TIMEOUT_MS) })
  const answer = { status: response.status, body: await response.text() }
  if (answer.status === 200) cached = { ...answer, atMs: Date.now() }
  return answer
}
