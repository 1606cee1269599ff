import { backendClient } from '#config/backendClient.ts'
import { LENS, LENS_ENDPOINTS } from '#config/deployment/lens.ts'
import { LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { t } from '#social/lens/texts.ts'

/** How posts name a file in Lens's storage. */
export const LENS_URI = /^lens:\/\/[A-Za-z0-9]{16,128}$/
/**
 * Holds for one request, not for a whole post: three pictures and their description may take up to
 * four times two minutes.
 */
const TIMEOUT_MS = 120_000
const PICTURES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif', 'image/avif']

export interface LensPicture {
  readonly mime: string
  readonly bytes: Uint8Array
}

/** Where everybody reads it. */
export function groveUrl(uri: string): string {
  // An address of any other form comes back unchanged.
  return uri.startsWith('lens://') ? `${LENS.storage}/${uri.slice('lens://'.length)}` : uri
}

/** Stores a post as Lens wants it described, its pictures first, and gives the address of the description. */
export async function uploadPost(text: string, images: readonly LensPicture[]): Promise<string> {
  // Checked before the first upload, so one unsuitable picture leaves nothing stored.
  if (images.some(({ mime }) => !PICTURES.includes(mime))) throw new UserError(t('onlyPictures'))
  const described = { id: crypto.randomUUID(), locale: 'en' }
  if (images.length === 0)
    return uploadJson('text-only', { ...described, mainContentFocus: 'TEXT_ONLY', content: text })
  const stored: { item: string; type: string }[] = []
  // One after another, which keeps the order of the pictures; the first that fails ends the whole
  // post before a description exists.
  for (const { mime, bytes } of images) stored.push({ item: await upload(bytes, mime), type: mime })
  // The first picture is the main one. Of three, one becomes `image` and two become `attachments`;
  // with a single one that field is left out.
  const [image, ...attachments] = stored
  return uploadJson('image', {
    ...described,
    mainContentFocus: 'IMAGE',
    image,
    ...(text && { content: text }),
    ...(attachments.length > 0 && { attachments }),
  })
}

function uploadJson(schema: 'text-only' | 'image', lens: object): Promise<string> {
  const file = { $schema: `${LENS.schemas}/${schema}/3.0.0.json`, lens }
  return upload(JSON.stringify(file), 'application/json')
}

async function upload(
  body: string | Uint8Array,
  type: string,
  fetch: Fetch = serviceFetch.backend,
): Promise<string> {
  const url = `${LENS_ENDPOINTS.grove}/?chain_id=${LENS_CHAIN.chainId}`
  const response = await fetch(url, {
    method: 'POST',
    headers: { ...backendClient.headersFor(url), 'content-type': type },
    body: body as BodyInit,
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    signal: AbortSignal.timeout(TIMEOUT_MS),
  })
  if (!response.ok) throw new UserError(t('storageRefused', { status: response.status }))
  // A body that isn't JSON becomes undefined here instead of surfacing as a parse error.
  const answer: unknown = await response.json().catch(() => undefined)
  // The answer may be a single record or a list, of which the first entry counts.
  const { uri } = asRecord(Array.isArray(answer) ? asList(answer)[0] : answer)
  if (typeof uri !== 'string' || !LENS_URI.test(uri)) throw new UserError(t('storageUnexpected'))
  return uri
}
