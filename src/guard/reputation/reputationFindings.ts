import { sites } from '#config/deployment/sites.ts'
import { DAY_MS } from '#guard/permissions/core/siteGrant.ts'
import { lookalikeDistance, normalizeForLookalike } from '#lib/format/lookalike.ts'

import { type HostFacts, classifyHost, hostSuffixes, parseHost } from './core/classifyHost.ts'
import type { PhishingIndex } from './core/phishingIndex.ts'
import { t } from './texts.ts'

export interface ReputationFinding {
  readonly level: 'warn' | 'danger'
  readonly text: string
}

export const warn = (text: string): ReputationFinding => ({ level: 'warn', text })
export const danger = (text: string): ReputationFinding => ({ level: 'danger', text })

const BAIT_WORDS = [
  'airdrop',
  'claim',
  'reward',
  'giveaway',
  'bonus',
  'refund',
  'migrat',
  'verify',
  'validat',
  'recover',
  'rectif',
  'unlock',
  'whitelist',
  'allowlist',
  'eligib',
]

/** The strongest finding first. */
export function reputationFindings(
  origin: string,
  index: PhishingIndex | undefined,
  known: readonly string[] = sites.known,
): ReputationFinding[] {
  const facts = classifyHost(origin)
  const { host, ip, freeHost, punycode } = facts
  if (!host) return [danger(t('rep.unknownSite'))]
  return [
    listFinding(facts, index, known),
    ip && warn(t('rep.rawIp')),
    freeHost !== undefined && warn(t('rep.freeHost', { host: freeHost })),
    punycode && danger(t('rep.punycode', { host })),
  ].filter((finding) => typeof finding === 'object')
}

function listFinding(facts: HostFacts, index: PhishingIndex | undefined, known: readonly string[]) {
  const { host, domain } = facts
  const names = hostSuffixes(facts)
  if (names.some((name) => index?.allow.has(name))) return undefined
  if (names.some((name) => index?.block.has(name)))
    return danger(t('rep.blocklisted', { site: domain ?? host }))
  if (!domain) return undefined
  const protectedHosts = [...new Set([...(index?.fuzzy ?? []), ...known])]
  const targets = protectedHosts.map(spelled)
  if (protectedHosts.includes(host) || targets.some((target) => target.domain === domain)) return undefined
  return imitationFinding(facts, spelled(domain), targets, index?.tolerance ?? 1)
}

/** A registrable domain, and how it reads without (`name`) and with (`full`) its suffix. */
interface Spelled {
  readonly domain: string
  readonly suffix: string | null
  readonly name: string
  readonly full: string
}

function spelled(host: string): Spelled {
  const { domain, domainWithoutSuffix, publicSuffix } = parseHost(host)
  return {
    domain: domain ?? host,
    suffix: publicSuffix,
    name: normalizeForLookalike(domainWithoutSuffix ?? host),
    full: normalizeForLookalike(domain ?? host),
  }
}

function imitationFinding(
  { host, freeHost }: HostFacts,
  site: Spelled,
  targets: readonly Spelled[],
  tolerance: number,
): ReputationFinding | undefined {
  const mine = site.domain
  for (const one of targets) {
    const { domain: target, name, full } = one
    if (`.${host}`.includes(`.${target}.`) || host.startsWith(`${target}-`))
      return danger(t('rep.subdomainTrick', { host, target, mine }))
    if (freeHost && name.length >= 3 && (site.name === name || site.name === full))
      return danger(t('rep.freeHostName', { host, target }))
    if (!looksLike(site.name, one, tolerance)) continue
    const differsInEnding = name.length >= 5 && site.name === name && site.suffix !== one.suffix
    return danger(t(differsInEnding ? 'rep.lookalikeEnding' : 'rep.lookalike', { mine, target }))
  }

  const whole = normalizeForLookalike(host)
  const bait = BAIT_WORDS.find((stem) => whole.includes(stem))
  const used = targets.find(
    ({ name, full }) =>
      (name.length >= (bait ? 4 : 7) && whole.includes(name)) ||
      (full.length >= 6 && full !== name && site.name.includes(full)),
  )
  if (!used) return undefined
  const target = used.domain
  return bait ? danger(t('rep.bait', { mine, target, bait })) : warn(t('rep.usesName', { mine, target }))
}

function looksLike(mine: string, { name, full }: Spelled, tolerance: number): boolean {
  if (name.length >= 5 && lookalikeDistance(mine, name) <= tolerance) return true
  return (
    full.length >= 5 && full !== name && lookalikeDistance(mine, full) <= (full.length >= 7 ? tolerance : 0)
  )
}

export const ageInDays = (registeredAt: number, now: number): number =>
  Math.floor((now - registeredAt) / DAY_MS)

export function domainAgeFinding(days: number): ReputationFinding | undefined {
  if (days < 0 || days >= 30) return undefined
  if (days >= 7) return warn(t('rep.ageRecent.days', { days }))
  return danger(
    days > 1 ? t('rep.ageNew.days', { days }) : t(days === 0 ? 'rep.ageNew.today' : 'rep.ageNew.yesterday'),
  )
}
