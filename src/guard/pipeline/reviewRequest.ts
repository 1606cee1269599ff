import { clipText } from '#guard/core/clipText.ts'
import { grantOf } from '#guard/permissions/sitePermissions.ts'
import { classifyRequest } from '#guard/policy/classifyRequest.ts'
import { decideRequest } from '#guard/policy/decideRequest.ts'
import { warn } from '#guard/reputation/reputationFindings.ts'
import {
  type ReputationSource,
  type SiteReputation,
  levelOf,
  siteReputation,
} from '#guard/reputation/siteReputation.ts'
import type { SiteRequest } from '#guard/requests/siteRequest.ts'

import { measureRequest } from './measureRequest.ts'
import { type GuardInput, type SiteCheck, decisionInputOf } from './siteCheck.ts'
import { t } from './texts.ts'

/** Never throws: a source that fails becomes a warning or a note. */
export async function reviewRequest(input: GuardInput, reputationOf?: ReputationSource): Promise<SiteCheck> {
  const [reputation, measured] = await Promise.all([
    reviewSite(input, reputationOf),
    measureRequest(input, classifyRequest(input)),
  ])
  const decision = decideRequest(grantOf(input.grantKey), decisionInputOf(input, measured), Date.now())
  return { input, reputation, ...measured, decision }
}

/** The site's reputation, with what weakens it: an origin that is only claimed, a check that didn't run. */
export async function reviewSite(
  { transport, origin, originVerified }: SiteRequest,
  reputationOf: ReputationSource = siteReputation,
): Promise<SiteReputation> {
  const verdict = await reputationOf(origin).catch(() => undefined)
  if (transport === 'wc' && !originVerified) {
    const claimed = origin ? t('perm.wcUnverified', { origin: clipText(origin) }) : t('perm.wcUnverifiedNone')
    const findings = [warn(claimed), ...(verdict?.findings ?? [])]
    return { checked: [], ...verdict, findings, level: levelOf(findings) }
  }
  return verdict ?? { level: 'warn', findings: [warn(t('perm.repUnavailable'))], checked: [] }
}
