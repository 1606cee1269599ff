// Whoever made a token wrote these texts.

import { isSecureUrl } from '#core/chains/secureUrl.ts'
import { asText } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

export const tokenSymbol = (value: unknown): string => cleanTokenText(value, 16)

export const tokenName = (value: unknown): string => cleanTokenText(value, 40)

/** The link or image address if it is https, else null. */
export function httpsLink(value: unknown): string | null {
  const link = asText(value).trim()
  return link.length <= 2_048 && isSecureUrl(link) ? link : null
}
