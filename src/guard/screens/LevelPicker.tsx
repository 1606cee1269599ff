import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { GRANT_LEVELS } from '#guard/permissions/core/siteGrant.ts'
import type { GrantDefaults } from '#guard/permissions/sitePermissions.ts'
import { usePolicyT } from '#guard/policy/texts.ts'

import { CapPicker } from './CapPicker.tsx'
import { useDappT } from './texts.ts'

export function LevelPicker({
  label,
  value,
  onChange,
}: {
  label: string
  value: GrantDefaults
  onChange: (change: Partial<GrantDefaults>) => void
}) {
  const t = useDappT()
  const policyT = usePolicyT()
  const rows = GRANT_LEVELS.map((level) => ({
    id: level,
    name: (
      <>
        {policyT(`policy.level.${level}`)} {level === 'view' && <Tag>{t('guard.safest')}</Tag>}
      </>
    ),
    note: policyT(`policy.blurb.${level}`),
  }))
  return (
    <>
      <RadioRows label={label} rows={rows} chosen={value.level} onChoose={(level) => onChange({ level })} />
      {value.level === 'trade' && (
        <CapPicker value={value.dailyCapUsd} onChange={(dailyCapUsd) => onChange({ dailyCapUsd })} />
      )}
    </>
  )
}
