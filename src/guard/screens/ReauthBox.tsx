import { Check } from '#app/ui/Check.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { SiteGrant } from '#guard/permissions/core/siteGrant.ts'
import { activeResolution, answerRequest } from '#guard/permissions/resolutions.ts'
import type { SiteCheck } from '#guard/pipeline/siteCheck.ts'
import type { PolicyDecision } from '#guard/policy/decideRequest.ts'
import { usePolicyT } from '#guard/policy/texts.ts'

import { CapPicker } from './CapPicker.tsx'
import { Sentences } from './Sentences.tsx'
import { useDappT } from './texts.ts'
import { useResolution } from './useResolution.ts'

const RAISE_STEP_USD = 50

/** Why the request needs the password, and what the person may change with it. The sheet's own button asks for it. */
export function ReauthBox({
  requestId,
  check,
  grant,
  decision: { needs, reasons, spentUsd, countUsd },
}: {
  requestId: string
  check: SiteCheck
  grant: SiteGrant
  decision: PolicyDecision
}) {
  const t = useDappT()
  const policyT = usePolicyT()
  const { setLevel, setCap, allowApprovals = false } = useResolution(requestId) ?? {}
  const disabled = activeResolution(requestId, check)?.reauthed === true
  const answer = (change: Parameters<typeof answerRequest>[1]) => answerRequest(requestId, change)
  const fittingCap = Math.ceil((spentUsd + countUsd) / RAISE_STEP_USD) * RAISE_STEP_USD
  if (reasons.length === 0) return null
  return (
    <section className="z-group">
      <WarningBox title={t('guard.needsOk')}>
        <Sentences texts={reasons} />
      </WarningBox>
      {needs.upgrade && (
        <RadioRows
          label={t('guard.mayDo')}
          rows={[
            {
              id: 'once',
              name: t('guard.once'),
              note: t('guard.onceNote', { viewOnly: policyT('policy.level.view') }),
            },
            { id: 'trade', name: t('guard.giveLimit') },
            { id: 'full', name: t('guard.noLimit') },
          ]}
          chosen={setLevel ?? 'once'}
          onChoose={(level) =>
            answer({
              setLevel: level === 'once' ? undefined : level,
              setCap: level === 'trade' ? grant.dailyCapUsd : undefined,
            })
          }
          disabled={disabled}
        />
      )}
      {needs.overCap && (
        <Check
          checked={setCap !== undefined}
          onChange={(raises) =>
            answer({ setCap: raises ? Math.max(grant.dailyCapUsd, fittingCap) : undefined })
          }
          disabled={disabled}
        >
          {t('guard.raise')}
        </Check>
      )}
      {setCap !== undefined && (
        <CapPicker value={setCap} onChange={(cap) => answer({ setCap: cap })} disabled={disabled} />
      )}
      {needs.allowApprovals && (
        <Check
          checked={allowApprovals}
          onChange={(allowed) => answer({ allowApprovals: allowed })}
          disabled={disabled}
        >
          <span className="z-bad">{t('guard.allowApprovalsSite')}</span>
        </Check>
      )}
    </section>
  )
}
