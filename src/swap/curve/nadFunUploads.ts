// Each call throws when nad.fun refuses or gives nothing usable: a coin's picture and metadata can't be changed
// afterwards, so the caller decides whether to go on without.

import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesTo0x, type Hex, isHex } from '#lib/encoding/hex.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { httpsLink } from '#portfolio/core/strangerText.ts'
import { NADFUN_API } from '#portfolio/launchpads/nadFunApi.ts'

/** The API takes a name of 1 to 32 characters and a symbol of 1 to 10 letters or digits. */
export interface NadFunMetadata {
  readonly name: string
  readonly symbol: string
  readonly image_uri: string
  readonly description?: string
  readonly website?: string
  readonly twitter?: string
  readonly telegram?: string
}

const UPLOAD_MS = 60_000
const SALT_BYTES = 32

/** Gives the picture's address. The API takes at most 5 MB. */
export async function uploadNadFunImage(image: Blob, fetch: Fetch = serviceFetch.route): Promise<string> {
  const response = await fetch(`${NADFUN_API}/metadata/image`, {
    method: 'POST',
    headers: { 'content-type': image.type, accept: 'application/json' },
    body: image,
    signal: AbortSignal.timeout(UPLOAD_MS),
  })
  if (!response.ok) refused(new HttpError(response.status, await response.text()))
  return linkIn(await response.json(), 'image_uri')
}

/** Gives the address that becomes the coin's `tokenURI`. */
export async function createNadFunMetadata(
  metadata: NadFunMetadata,
  fetch: Fetch = serviceFetch.route,
): Promise<string> {
  const answer = await fetchJson(`${NADFUN_API}/metadata/metadata`, { fetch, body: metadata }).catch(refused)
  return linkIn(answer, 'metadata_uri')
}

/** Gives the coin a vanity address. The API mines it, which takes a while. */
export async function requestNadFunSalt(
  coin: Readonly<Record<'creator' | 'metadata_uri' | 'name' | 'symbol', string>>,
  fetch: Fetch = serviceFetch.route,
): Promise<{ salt: Hex }> {
  const request = { fetch, body: { ...coin, version: 'V2' }, timeoutMs: UPLOAD_MS }
  const { salt } = asRecord(await fetchJson(`${NADFUN_API}/token/salt`, request).catch(refused))
  if (!isHex(salt, SALT_BYTES)) throw new TypeError('nad.fun gave no salt.')
  return { salt }
}

export const randomNadFunSalt = (): Hex => bytesTo0x(crypto.getRandomValues(new Uint8Array(SALT_BYTES)))

function linkIn(answer: unknown, field: string): string {
  const link = httpsLink(asRecord(answer)[field])
  if (!link) throw new TypeError(`nad.fun gave no ${field}.`)
  return link
}

/** The API's own reason tells the person what to change. */
function refused(cause: unknown): never {
  const reason =
    cause instanceof HttpError && asText(asRecord(attempt(() => JSON.parse(cause.text)))['error'])
  throw reason ? new ServiceRefusal('nad.fun', reason, { cause }) : cause
}
