// A sign-in is good at the site it names, whoever collected it. These checks compare that site with the one that asks.

import { clipText } from '#guard/core/clipText.ts'
import type { SiweMessage } from '#guard/core/parseSiwe.ts'
import { attempt } from '#lib/attempt.ts'

import { t } from './texts.ts'

const MAX_HOST = 253

export interface SignInContext {
  /** Only an origin that the transport vouches for. */
  readonly origin: string | undefined
  readonly chainId: number | undefined
  readonly signer: string | undefined
}

/** The dangers of a Sign-In with Ethereum. */
export function checkSiwe(message: SiweMessage, { origin, chainId, signer }: SignInContext): string[] {
  const { scheme, uri, address, chainId: named } = message
  const dangers: string[] = []
  const site = urlWithHost(origin)
  if (site) {
    const { host } = site
    const domain = clipText(message.domain, MAX_HOST)
    const siteScheme = site.protocol.slice(0, -1)
    if (message.domain !== host) dangers.push(t('signIn.otherDomain', { domain, host }))
    else if (scheme && scheme !== siteScheme)
      dangers.push(t('signIn.otherScheme', { scheme: clipText(scheme), domain, siteScheme, host }))
    if (uri && urlWithHost(uri)?.host !== host)
      dangers.push(t('signIn.otherUri', { uri: clipText(uri, MAX_HOST), host }))
  }
  if (chainId !== undefined && named !== undefined && named !== chainId)
    dangers.push(t('signIn.otherChain', { named, chainId }))
  if (signer && address.toLowerCase() !== signer.toLowerCase())
    dangers.push(t('signIn.otherAccount', { address: address.slice(0, 10) }))
  return dangers
}

const NEAR_ACCOUNT = /^[^.]*$|\.(?:near|testnet|tg|aurora)$/

/** The danger of a NEP-413 message whose recipient is another site. A NEAR account as recipient is none. */
export function nep413RecipientCheck(recipient: unknown, origin: string | undefined): string[] {
  const site = urlWithHost(origin)?.hostname
  const name = typeof recipient === 'string' ? recipient.trim().toLowerCase() : ''
  if (!site || NEAR_ACCOUNT.test(name)) return []
  const [host] = name.replace(/^[a-z][a-z0-9+.-]*:\/\//, '').split(/[/?#:]/, 1)
  if (!host || host === site || host.endsWith(`.${site}`) || site.endsWith(`.${host}`)) return []
  return [t('signIn.otherRecipient', { recipient: clipText(host, MAX_HOST), host: site })]
}

function urlWithHost(text = ''): URL | undefined {
  const url = attempt(() => new URL(text))
  return url?.host ? url : undefined
}
