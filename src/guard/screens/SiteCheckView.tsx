import { WarningBox } from '#app/ui/WarningBox.tsx'
import { currentDecision } from '#guard/pipeline/gates.ts'
import type { SiteCheck } from '#guard/pipeline/siteCheck.ts'
import { useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

import { GrantSummary } from './GrantSummary.tsx'
import { ReauthBox } from './ReauthBox.tsx'
import { Sentences } from './Sentences.tsx'
import { useDappT } from './texts.ts'
import { usePermissions } from './usePermissions.ts'

export function SiteCheckView({ requestId, check }: { requestId: string; check: SiteCheck }) {
  const t = useDappT()
  const grant = usePermissions().grants[check.input.grantKey]
  const isCarriedOut = useSiteQueue(({ busyId }) => busyId === requestId)
  // Its own spend is stored before the site has its answer, and doesn't speak against it.
  const decision = isCarriedOut ? check.decision : currentDecision(check)
  return (
    <>
      {grant && <GrantSummary check={check} grant={grant} decision={decision} />}
      {grant && decision.action === 'reauth' && (
        <ReauthBox requestId={requestId} check={check} grant={grant} decision={decision} />
      )}
      {decision.action === 'block' && (
        <WarningBox tone="bad" title={t('guard.blocked')}>
          <Sentences texts={decision.reasons} />
        </WarningBox>
      )}
    </>
  )
}
