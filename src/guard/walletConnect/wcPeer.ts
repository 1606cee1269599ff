// A site's own claims, and the Verify service's verdict.

import { clipText } from '#guard/core/clipText.ts'
import type { SiteCall } from '#guard/pipeline/siteCall.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'

import { t } from './texts.ts'

export interface WcPeer {
  /** Its domain where it gives no name that may be shown. */
  readonly name: string
  readonly claimedUrl: string
  readonly icon: string | undefined
  readonly verifiedOrigin: string | null
  readonly validation: 'VALID' | 'INVALID' | 'UNKNOWN'
  readonly isScam: boolean
}

export function wcPeerOf(metadata: unknown, verifyContext?: unknown): WcPeer {
  const { name, url, icons } = asRecord(metadata)
  const { validation, origin, isScam } = asRecord(asRecord(verifyContext)['verified'])
  const [claimedUrl, verifiedOrigin] = [addressIn(url), addressIn(origin)]
  return {
    name: outsideWords(clipText(asText(name), 60)) || domainOf(verifiedOrigin || claimedUrl) || 'dApp',
    claimedUrl,
    icon: asText(asList(icons)[0]) || undefined,
    verifiedOrigin: verifiedOrigin || null,
    validation: validation === 'VALID' || validation === 'INVALID' ? validation : 'UNKNOWN',
    isScam: isScam === true,
  }
}

/** A site can claim any text as its address. One without a domain is a name like any other. */
function addressIn(claim: unknown): string {
  const text = asText(claim)
  const url = attempt(() => new URL(/^https?:\/\//i.test(text) ? text : `https://${text}`))
  return url?.hostname.includes('.') ? url.origin : outsideWords(text)
}

const domainOf = (url: string) => clipText(url.replace(/^https?:\/\//, ''), 300)

/** For grants and reputation. An impersonator is judged by where it really is. */
export const wcSiteOrigin = ({ verifiedOrigin, claimedUrl }: WcPeer): string => verifiedOrigin ?? claimedUrl

export function verifyWarnings({ name, claimedUrl, verifiedOrigin, validation, isScam }: WcPeer): string[] {
  const warnings = isScam ? [t('wc.scam')] : []
  if (validation !== 'INVALID') return warnings
  const claimed = clipText(claimedUrl || name)
  return [
    ...warnings,
    verifiedOrigin
      ? t('wc.impersonation', { claimed, actual: clipText(verifiedOrigin, 300) })
      : t('wc.impersonationElsewhere', { claimed }),
  ]
}

const BADGES = { VALID: 'verified', INVALID: 'mismatch', UNKNOWN: 'unverified' } as const

/** The peer as the pipeline takes it. */
export function callerOf(peer: WcPeer): Pick<SiteCall, 'transport' | 'origin' | 'originVerified' | 'peer'> {
  const { name, icon, validation, verifiedOrigin } = peer
  return {
    transport: 'wc',
    origin: wcSiteOrigin(peer),
    // Where an impersonator really is, is known too. Of an unknown site Verify only repeats the claim.
    originVerified: validation !== 'UNKNOWN' && verifiedOrigin !== null,
    peer: { name, icon, badge: BADGES[validation] },
  }
}
