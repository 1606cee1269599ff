import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { formatCapUsd } from '#guard/core/formatCapUsd.ts'
import type { SiteGrant } from '#guard/permissions/core/siteGrant.ts'
import type { SiteCheck } from '#guard/pipeline/siteCheck.ts'
import type { PolicyDecision } from '#guard/policy/decideRequest.ts'
import { usePolicyT } from '#guard/policy/texts.ts'

import { useDappT } from './texts.ts'

export function GrantSummary({
  check: { classified, valuation },
  grant,
  decision,
}: {
  check: SiteCheck
  grant: SiteGrant
  decision: PolicyDecision
}) {
  const t = useDappT()
  const policyT = usePolicyT()
  const counts = grant.level === 'trade' && (classified.kind === 'tx' || classified.kind === 'approval')
  const day = { spent: formatCapUsd(decision.spentUsd), cap: formatCapUsd(grant.dailyCapUsd) }
  const used =
    typeof valuation?.outUsd === 'number'
      ? t('guard.capUsedThis', { ...day, amount: formatCapUsd(decision.countUsd) })
      : t('guard.capUsedUnknown', day)
  return (
    <div className="z-group">
      {valuation?.notes.map((note, at) => (
        <Notice key={at} icon="warn" tone="wait">
          {note}
        </Notice>
      ))}
      <Facts
        facts={{
          [t('guard.sitePermission')]: policyT(`policy.level.${grant.level}`),
          [t('guard.dailyCap')]: counts && used,
        }}
      />
    </div>
  )
}
