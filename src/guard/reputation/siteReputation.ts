// A site is judged by its origin alone. A source that fails weakens the verdict and never fails it.

import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { classifyHost } from './core/classifyHost.ts'
import { domainAgeSource, phishingListSource } from './registries.ts'
import {
  type ReputationFinding,
  ageInDays,
  danger,
  domainAgeFinding,
  reputationFindings,
  warn,
} from './reputationFindings.ts'
import { t } from './texts.ts'

export interface SiteReputation {
  readonly level: 'ok' | 'warn' | 'danger'
  /** The strongest first. */
  readonly findings: readonly ReputationFinding[]
  readonly ageDays?: number | undefined
  /** The labels of the sources that answered. */
  readonly checked: readonly string[]
}

export type ReputationSource = (origin: string) => Promise<SiteReputation>

const VERDICT_MS = 600_000

/**
 * Privacy mode keeps the phishing list, whose download names no site, and drops the registry, which would learn the one
 * that is visited.
 */
export function reputationSource(fetch?: Fetch): ReputationSource {
  const loadPhishingIndex = phishingListSource(fetch ?? serviceFetch.route)
  const domainRegistrationTime = domainAgeSource(fetch ?? serviceFetch.explorer)
  const verdicts = new Map<string, { at: number; verdict: Promise<SiteReputation> }>()

  async function judge(origin: string): Promise<SiteReputation> {
    const { domain, freeHost, local } = classifyHost(origin)
    const [index, registeredAt] = await Promise.all([
      loadPhishingIndex(),
      domain && !freeHost ? domainRegistrationTime(domain) : undefined,
    ])
    const ageDays = registeredAt === undefined ? undefined : ageInDays(registeredAt, Date.now())
    const findings = [
      /^http:\/\//i.test(origin) && !local && danger(t('rep.noHttps')),
      ...reputationFindings(origin, index),
      !index && warn(t('rep.listUnavailable')),
      ageDays !== undefined && domainAgeFinding(ageDays),
    ].filter((finding) => typeof finding === 'object')
    const checked = [
      ...(index ? [t('rep.checked.phishing')] : []),
      t('rep.checked.lookalike'),
      ...(ageDays === undefined ? [] : [t('rep.checked.age')]),
    ]
    return { level: levelOf(findings), findings, ageDays, checked }
  }

  return (origin) => {
    const known = verdicts.get(origin)
    if (known && Date.now() - known.at < VERDICT_MS) return known.verdict
    const verdict = judge(origin)
    verdicts.set(origin, { at: Date.now(), verdict })
    return verdict
  }
}

export function levelOf(findings: readonly ReputationFinding[]): SiteReputation['level'] {
  if (findings.length === 0) return 'ok'
  return findings.some(({ level }) => level === 'danger') ? 'danger' : 'warn'
}

export const siteReputation = reputationSource()
