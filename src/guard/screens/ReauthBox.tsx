import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { SiteGrant } from '#guard/permissions/core/siteGrant.ts'
import { activeResolution, requestFingerprint, resolveRequest } from '#guard/permissions/resolutions.ts'
import { gateDecision } from '#guard/pipeline/gates.ts'
import type { SiteCheck } from '#guard/pipeline/siteCheck.ts'
import type { PolicyDecision } from '#guard/policy/decideRequest.ts'
import { usePolicyT } from '#guard/policy/texts.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { ConfirmIdentity } from '#security/identity/ConfirmIdentity.tsx'

import { CapPicker } from './CapPicker.tsx'
import { Sentences } from './Sentences.tsx'
import { useDappT } from './texts.ts'
import { useResolution } from './useResolution.ts'

const RAISE_STEP_USD = 50

export function ReauthBox({
  requestId,
  check,
  grant,
  decision,
}: {
  requestId: string
  check: SiteCheck
  grant: SiteGrant
  decision: PolicyDecision
}) {
  const t = useDappT()
  const common = useCommonT()
  const policyT = usePolicyT()
  useResolution(requestId)
  const { needs, reasons, spentUsd, countUsd } = decision
  const [level, setLevel] = useState<'once' | 'trade' | 'full'>('once')
  const [raises, setRaises] = useState(false)
  const [chosenCap, setCap] = useState<number>()
  const [allowsApprovals, setAllowsApprovals] = useState(false)

  const isConfirmed = gateDecision(decision, activeResolution(requestId, check)).ok
  const fittingCap = Math.ceil((spentUsd + countUsd) / RAISE_STEP_USD) * RAISE_STEP_USD
  const cap = chosenCap ?? (needs.upgrade ? grant.dailyCapUsd : Math.max(grant.dailyCapUsd, fittingCap))
  const setsCap = needs.upgrade ? level === 'trade' : needs.overCap && raises
  // The password check takes a moment: what counts is what the controls show when it ends.
  const confirm = useLatestCallback(() =>
    resolveRequest(requestId, {
      reauthed: true,
      setLevel: needs.upgrade && level !== 'once' ? level : undefined,
      setCap: setsCap ? cap : undefined,
      allowApprovals: (needs.allowApprovals && allowsApprovals) || undefined,
      repAck: activeResolution(requestId)?.repAck,
      fingerprint: requestFingerprint(check),
    }),
  )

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
          chosen={level}
          onChoose={setLevel}
          disabled={isConfirmed}
        />
      )}
      {needs.overCap && (
        <Check checked={raises} onChange={setRaises} disabled={isConfirmed}>
          {t('guard.raise')}
        </Check>
      )}
      {setsCap && <CapPicker value={cap} onChange={setCap} disabled={isConfirmed} />}
      {needs.allowApprovals && (
        <Check checked={allowsApprovals} onChange={setAllowsApprovals} disabled={isConfirmed}>
          <span className="z-bad">{t('guard.allowApprovalsSite')}</span>
        </Check>
      )}
      {isConfirmed ? (
        <Notice tone="good">{t('guard.confirmed')}</Notice>
      ) : (
        <ConfirmIdentity
          open={(password) => keyring.confirmPassword(password)}
          onOpened={confirm}
          passkeyFault={() => t('guard.passkeyFailed')}
          disabled={needs.allowApprovals === true && !allowsApprovals}
        >
          {(press) => (
            <div className="z-pair">
              <Button intent="ghost" {...press.confirm}>
                {common('act.confirm')}
              </Button>
              {press.passkey && (
                <Button intent="plain" {...press.passkey}>
                  {t('guard.usePasskey')}
                </Button>
              )}
            </div>
          )}
        </ConfirmIdentity>
      )}
    </section>
  )
}
