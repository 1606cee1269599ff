// Anybody can write these fields, and send them to any account.

import { collectibles } from '#config/deployment/collectibles.ts'
import { asText } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import { isRecord } from '#lib/isRecord.ts'
import { httpsLink } from '#portfolio/core/strangerText.ts'

/** Holds any token id, and keeps the spam filter's patterns cheap. */
const MAX_TEXT_LENGTH = 120
/** Inline pictures end up in the stored query cache. */
const MAX_INLINE_LENGTH = 32_768

export const nftText = (value: unknown): string =>
  cleanTokenText(typeof value === 'number' ? String(value) : value, MAX_TEXT_LENGTH)

/** An https address or an inline picture, else null. IPFS and Arweave links go through their gateways. */
export function nftImageLink(value: unknown): string | null {
  const link = asText(value).trim()
  if (link.startsWith('data:image/')) return link.length <= MAX_INLINE_LENGTH ? link : null
  return httpsLink(
    link
      .replace(/^ipfs:\/\/(?:ipfs\/)?/, `${collectibles.ipfsGateway}/ipfs/`)
      .replace(/^ar:\/\//, `${collectibles.arweaveGateway}/`),
  )
}

/** Throws for anything but a list: an unreadable answer is not an empty gallery. */
export function nftEntries(list: unknown): Record<string, unknown>[] {
  if (!Array.isArray(list)) throw new TypeError('The answer has no list of NFTs.')
  return list.filter(isRecord)
}
