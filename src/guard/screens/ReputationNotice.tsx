import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { answerRequest } from '#guard/permissions/resolutions.ts'
import type { SiteReputation } from '#guard/reputation/siteReputation.ts'

import { Sentences } from './Sentences.tsx'
import { useDappT } from './texts.ts'
import { useResolution } from './useResolution.ts'

export function ReputationNotice({
  requestId,
  reputation,
}: {
  requestId: string
  reputation: SiteReputation
}) {
  const t = useDappT()
  const checked = useResolution(requestId)?.repAck === true
  const { findings, ageDays: days } = reputation
  if (findings.length === 0) {
    const sources = reputation.checked.join(', ')
    if (days === undefined) return <Notice icon="shield">{t('guard.checked', { sources })}</Notice>
    const years = Math.floor(days / 365)
    return (
      <Notice icon="shield">
        {years > 0 ? t('guard.checkedYears', { sources, years }) : t('guard.checkedDays', { sources, days })}
      </Notice>
    )
  }
  const of = (level: string) => findings.filter((finding) => finding.level === level).map(({ text }) => text)
  const onChange = (repAck: boolean) => answerRequest(requestId, { repAck })
  return (
    <>
      {of('danger').length > 0 && (
        <WarningBox tone="bad" agree={{ text: t('guard.repAck'), checked, onChange }}>
          <Sentences texts={of('danger')} />
        </WarningBox>
      )}
      {of('warn').length > 0 && (
        <WarningBox>
          <Sentences texts={of('warn')} />
        </WarningBox>
      )}
    </>
  )
}
