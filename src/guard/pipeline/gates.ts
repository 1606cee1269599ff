// The approve button and the execution ask the same questions.

import { type RequestResolution, type Spend, applyResolution } from '#guard/permissions/core/siteGrant.ts'
import { activeResolution } from '#guard/permissions/resolutions.ts'
import { addSpend, changeSiteGrant, dropSpend, grantOf, spentBy } from '#guard/permissions/sitePermissions.ts'
import { type PolicyDecision, decideRequest } from '#guard/policy/decideRequest.ts'
import { t as policyT } from '#guard/policy/texts.ts'
import type { SiteReputation } from '#guard/reputation/siteReputation.ts'
import { UserError } from '#lib/UserError.ts'

import { type Measurement, type SiteCheck, decisionInputOf } from './siteCheck.ts'
import { t } from './texts.ts'

export type Gate = { readonly ok: true } | { readonly ok: false; readonly why: string }

export function gateDecision(
  { action, reasons, needs }: PolicyDecision,
  resolution?: RequestResolution,
): Gate {
  if (action === 'block') return { ok: false, why: reasons[0] ?? policyT('policy.res.blocked') }
  if (action === 'allow') return { ok: true }
  if (!resolution?.reauthed) return { ok: false, why: policyT('policy.res.confirmFirst') }
  if (needs.allowApprovals && !resolution.allowApprovals)
    return { ok: false, why: policyT('policy.res.approvalsFirst') }
  return { ok: true }
}

/** Against the grant as it is stored now: what was spent or has expired since the review counts. */
export function currentDecision(check: Measurement & Pick<SiteCheck, 'input'>): PolicyDecision {
  const grant = grantOf(check.input.grantKey)
  const spentUsd = grant ? spentBy(grant) : 0
  return decideRequest(grant, { ...decisionInputOf(check.input, check), spentUsd }, Date.now())
}

export function gateReputation(requestId: string, { level }: SiteReputation): Gate {
  const isAccepted = level !== 'danger' || activeResolution(requestId)?.repAck === true
  return isAccepted ? { ok: true } : { ok: false, why: t('perm.confirmAddress') }
}

/** Whether approving it asks for the password or a passkey. */
export const asksIdentity = (requestId: string, check: SiteCheck): boolean =>
  currentDecision(check).action === 'reauth' && !activeResolution(requestId, check)?.reauthed

/** What stands against approving it, apart from the password. */
export function checkRequest(requestId: string, check: SiteCheck): Gate {
  const gate = gateReputation(requestId, check.reputation)
  const answers = activeResolution(requestId, check) ?? { at: 0 }
  return gate.ok ? gateDecision(currentDecision(check), { ...answers, reauthed: true }) : gate
}

export function requireReputationAck(requestId: string, reputation: SiteReputation): void {
  if (!gateReputation(requestId, reputation).ok) throw new UserError(t('refuse.reputation'))
}

export interface Commit {
  /**
   * Once it is signed and before it is sent: changes the grant as the person chose and stores the spend. It counts for the
   * site, which may have ended this connection by now.
   */
  readonly signed: () => void
  /** Gives the spend back. */
  readonly neverSent: () => void
  /** False when something could not be stored, which the person must be told. */
  readonly isSaved: () => boolean
}

/** Throws the refusal. */
export function enforceDecision(requestId: string, check: SiteCheck): Commit {
  requireReputationAck(requestId, check.reputation)
  const { grantKey } = check.input
  const resolution = activeResolution(requestId, check)
  const decision = currentDecision(check)
  const gate = gateDecision(decision, resolution)
  if (!gate.ok) throw new UserError(gate.why)
  const usd = decision.countUsd
  const site = grantOf(grantKey)?.origin ?? ''
  let spend: Spend | undefined
  let isSaved = true
  return {
    signed: () => {
      if (spend) return
      const at = Date.now()
      spend = { site, at, usd }
      if (usd > 0) isSaved = addSpend(spend)
      if (resolution?.reauthed)
        isSaved = changeSiteGrant(grantKey, (grant) => applyResolution(grant, decision, resolution, at))
    },
    neverSent: () => {
      if (spend?.usd) dropSpend(spend)
    },
    isSaved: () => isSaved,
  }
}
