import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Chevron } from '#app/ui/Chevron.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { RowMark } from '#app/ui/RowMark.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { clipText } from '#guard/core/clipText.ts'
import { formatCapUsd } from '#guard/core/formatCapUsd.ts'
import {
  DAY_MS,
  GRANT_DAYS,
  type SiteGrant,
  type Spend,
  spentTodayUsd,
} from '#guard/permissions/core/siteGrant.ts'
import { useSitePermissionsStore } from '#guard/permissions/sitePermissions.ts'
import { usePolicyT } from '#guard/policy/texts.ts'

import { LevelPicker } from './LevelPicker.tsx'
import { useDappT } from './texts.ts'

export function SiteGrantRow({
  grant,
  open,
  onToggle,
  onChange,
  onRevoke,
}: {
  grant: SiteGrant
  open: boolean
  onToggle: () => void
  onChange: (patch: Partial<SiteGrant>) => void
  onRevoke: () => void
}) {
  const t = useDappT()
  const summary = useSummary(grant)
  const { origin, name, originVerified, allowApprovals, chains } = grant
  const site = clipText(origin.replace(/^https?:\/\//, '') || name || t('perms.siteFallback'), 300)
  return (
    <div className="z-group">
      <Rows>
        <button className="z-row" type="button" aria-expanded={open} onClick={onToggle}>
          <RowMark icon="globe" bare />
          <span className="z-row__a">
            <span className="z-name z-site__origin">
              {site} {originVerified === false && <Tag tone="wait">{t('shared.unverified')}</Tag>}
            </span>
            <span className="z-note">{summary}</span>
          </span>
          <Chevron open={open} />
        </button>
      </Rows>
      {open && (
        <>
          <LevelPicker label={site} value={grant} onChange={onChange} />
          <Check checked={allowApprovals} onChange={(allowed) => onChange({ allowApprovals: allowed })}>
            {t('shared.allowApprovals')}
          </Check>
          {chains.length > 0 && (
            <p className="z-note">
              {t('perms.onlyOn', { chains: chains.join(', ') })}{' '}
              <LinkButton onClick={() => onChange({ chains: [] })}>{t('perms.allowAll')}</LinkButton>
            </p>
          )}
          <div className="z-pair">
            <Button intent="ghost" onClick={() => onChange({ expiresAt: Date.now() + GRANT_DAYS * DAY_MS })}>
              {t('perms.renew', { days: GRANT_DAYS })}
            </Button>
            <Button intent="bad" onClick={onRevoke}>
              {t('shared.revoke')}
            </Button>
          </div>
        </>
      )}
    </div>
  )
}

function standingOf(grant: SiteGrant, spends: readonly Spend[], now = Date.now()) {
  return { days: Math.ceil((grant.expiresAt - now) / DAY_MS), spentUsd: spentTodayUsd(spends, grant, now) }
}

function useSummary(grant: SiteGrant): string {
  const t = useDappT()
  const policyT = usePolicyT()
  const { transport, level, dailyCapUsd, allowApprovals } = grant
  const { days, spentUsd } = standingOf(
    grant,
    useSitePermissionsStore(({ spends }) => spends),
  )
  const day = { spent: formatCapUsd(spentUsd), cap: formatCapUsd(dailyCapUsd) }
  return [
    t(`perms.transport.${transport}`),
    policyT(`policy.level.${level}`),
    level === 'trade' && t('perms.spent', day),
    allowApprovals && t('perms.approvalsOn'),
    days > 1 ? t('perms.daysLeft.other', { days }) : t(days === 1 ? 'perms.daysLeft.one' : 'perms.expired'),
  ]
    .filter(Boolean)
    .join(' · ')
}
