import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { socialKeys } from '#config/storageKeys/social.ts'
import { attempt } from '#lib/attempt.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import {
  type ModerationFile,
  type SharedBlocklist,
  parseBlocklist,
  parseModerationFile,
  pickModerationFile,
} from '#social/moderation/hostedLists.ts'

/** A file that the operator publishes beside the app, always asked for anew. Throws when it isn't to be had. */
export function fetchHostedFile(
  path: `/${string}`,
  fetch: Fetch = serviceFetch.backend,
  timeoutMs = 8000,
): Promise<unknown> {
  const anew: Fetch = (input, init) => fetch(input, { ...init, credentials: 'omit', cache: 'no-cache' })
  return fetchJson(GATEWAY_BASE + path, { fetch: anew, timeoutMs })
}

export function keptBlocklist(): SharedBlocklist | undefined {
  return asBlocklist(readLocal(socialKeys.blocklist))
}

/** Undefined when it can't be had; the kept one then still holds. */
export async function fetchBlocklist(): Promise<SharedBlocklist | undefined> {
  const fetched = asBlocklist(await fetchHostedFile('/social-blocklist.json').catch(() => undefined))
  if (fetched) writeLocal(socialKeys.blocklist, fetched)
  return fetched
}

export function keptModeration(): ModerationFile | undefined {
  return parseModerationFile(readLocal(socialKeys.moderation))
}

/** The file to go by: the newer one of the fetched and the kept. */
export async function fetchModeration(): Promise<ModerationFile | undefined> {
  const answer = await fetchHostedFile('/social-moderation.json').catch(() => undefined)
  const fetched = parseModerationFile(answer)
  // Read only now: another call may have stored a newer one meanwhile.
  const file = pickModerationFile(keptModeration(), fetched, Date.now() / 1000)
  if (fetched) writeLocal(socialKeys.moderation, { v: 1, ...file })
  return file
}

function asBlocklist(value: unknown): SharedBlocklist | undefined {
  const isOne = isRecord(value) && Array.isArray(value['authors']) && Array.isArray(value['ids'])
  return isOne ? parseBlocklist(value) : undefined
}

export function readLocal(key: string): unknown {
  return attempt((): unknown => JSON.parse(localStorage.getItem(key) ?? 'null'))
}

/** False when the browser refuses: the value then lasts as long as the page. */
export function writeLocal(key: string, value: unknown): boolean {
  return attempt(() => (localStorage.setItem(key, JSON.stringify(value)), true)) ?? false
}
