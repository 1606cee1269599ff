import { onLock } from '#app/session/sessionHooks.ts'
import { launchpads } from '#config/deployment/launchpads.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

export const NADFUN_API = launchpads.nadFun

export interface NadFunRequest {
  fetch?: Fetch | undefined
  signal?: AbortSignal | undefined
}

/** The API allows 10 calls a minute without a key, and one token screen asks for the same record three times. */
const FRESH_MS = 15_000

const answers = new Map<string, { fetch: Fetch; atMs: number; answer: unknown }>()

/** GET, from memory while the last answer is fresh. Failures are thrown and not kept. */
export async function askNadFun(
  path: string,
  { fetch = serviceFetch.market, signal }: NadFunRequest,
): Promise<unknown> {
  for (const [key, { atMs }] of answers) if (Date.now() - atMs >= FRESH_MS) answers.delete(key)
  const known = answers.get(path)
  if (known?.fetch === fetch) return known.answer
  const answer = await fetchJson(`${NADFUN_API}${path}`, { fetch, signal })
  onLock(clearNadFunCache)
  answers.set(path, { fetch, atMs: Date.now(), answer })
  return answer
}

/** After a trade or a launch, which change what the API says. */
export function clearNadFunCache(): void {
  answers.clear()
}
