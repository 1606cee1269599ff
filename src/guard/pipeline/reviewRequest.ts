import { clipText } from '#guard/core/clipText.ts'
import { classifyRequest } from '#guard/policy/classifyRequest.ts'
import { warn } from '#guard/reputation/reputationFindings.ts'
import {
  type ReputationSource,
  type SiteReputation,
  levelOf,
  siteReputation,
} from '#guard/reputation/siteReputation.ts'
import { signInOf } from '#guard/requests/signInChecks.ts'
import type { SiteRequest } from '#guard/requests/siteRequest.ts'

import { currentDecision } from './gates.ts'
import { measureRequest } from './measureRequest.ts'
import type { GuardInput, SiteCheck } from './siteCheck.ts'
import { t } from './texts.ts'

/** Never throws: a source that fails becomes a warning or a note. */
export async function reviewRequest(input: GuardInput, reputationOf?: ReputationSource): Promise<SiteCheck> {
  const [reputation, measured] = await Promise.all([
    reviewSite(input, reputationOf),
    measureRequest(input, classifyRequest(input)),
  ])
  return { input, reputation, ...measured, decision: currentDecision({ input, ...measured }) }
}

/** The site's reputation, with what weakens it: an origin that is only claimed, a check that didn't run. */
export async function reviewSite(
  request: SiteRequest,
  reputationOf: ReputationSource = siteReputation,
): Promise<SiteReputation> {
  const { transport, origin, originVerified } = request
  const verdict = await reputationOf(origin).catch(() => undefined)
  // A sign-in says so itself, and asks for a tick.
  if (transport === 'wc' && !originVerified && !signInOf(request)) {
    const claimed = origin ? t('perm.wcUnverified', { origin: clipText(origin) }) : t('perm.wcUnverifiedNone')
    const findings = [warn(claimed), ...(verdict?.findings ?? [])]
    return { checked: [], ...verdict, findings, level: levelOf(findings) }
  }
  return verdict ?? { level: 'warn', findings: [warn(t('perm.repUnavailable'))], checked: [] }
}
