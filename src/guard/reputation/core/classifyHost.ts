import { parse } from 'tldts'

import { sites } from '#config/deployment/sites.ts'

export interface HostFacts {
  /** In lower case; empty when none can be read. */
  readonly host: string
  /** The free hosting service that the site lives on. */
  readonly freeHost: string | undefined
  /** The registrable domain, with hosting platforms counted as public suffixes. */
  readonly domain: string | undefined
  readonly punycode: boolean
  readonly ip: boolean
  readonly local: boolean
}

export const parseHost = (text: string) => parse(text, { allowPrivateDomains: true })

export function classifyHost(origin: string): HostFacts {
  const { hostname, isPrivate, publicSuffix, domain } = parseHost(origin)
  const host = hostname?.toLowerCase() ?? ''
  const ip = /^\d{1,3}(?:\.\d{1,3}){3}$/.test(host) || host.includes(':')
  const local = /(?:^|\.)localhost$|\.local$/.test(host)
  const facts = { host, ip, local, punycode: /(?:^|\.)xn--/.test(host) }
  if (ip || local) return { ...facts, freeHost: undefined, domain: undefined }
  const listed = isFreeHost(host) ? host.split('.').slice(-2).join('.') : undefined
  return {
    ...facts,
    freeHost: isPrivate && publicSuffix ? publicSuffix : listed,
    domain: domain ?? undefined,
  }
}

function isFreeHost(host: string): boolean {
  return /(?:^|\.)ipns\.[a-z]+$/.test(host) || sites.freeHosts.some((free) => `.${host}`.endsWith(`.${free}`))
}

/** The host and each of its parents, down to the registrable domain. */
export function hostSuffixes({ host, domain }: HostFacts): string[] {
  const labels = host.split('.')
  const shortest = domain?.split('.').length ?? 2
  return labels.flatMap((_, at) => (labels.length - at >= shortest ? [labels.slice(at).join('.')] : []))
}
