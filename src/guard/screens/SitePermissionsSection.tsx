import './sites.css'

import { useState } from 'react'

import { More } from '#app/ui/More.tsx'
import { Section } from '#app/ui/Section.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { SiteGrant, Transport } from '#guard/permissions/core/siteGrant.ts'
import {
  defaultGrantChoice,
  revokeSiteGrant,
  setGrantDefaults,
  updateSiteGrant,
} from '#guard/permissions/sitePermissions.ts'
import { usePolicyT } from '#guard/policy/texts.ts'

import { LevelPicker } from './LevelPicker.tsx'
import { SiteGrantRow } from './SiteGrantRow.tsx'
import { useDappT } from './texts.ts'
import { usePermissions } from './usePermissions.ts'

/** How each transport ends a connection, given the site's origin or the WalletConnect topic. */
export type Disconnects = Partial<Record<Transport, (id: string) => unknown>>

export function SitePermissionsSection({ disconnects = {} }: { disconnects?: Disconnects }) {
  const t = useDappT()
  const policyT = usePolicyT()
  const grants = Object.values(usePermissions().grants).toSorted((a, b) => b.createdAt - a.createdAt)
  const [openKey, setOpenKey] = useState<string>()
  const [isSaved, setSaved] = useState(true)
  const defaults = defaultGrantChoice()

  const revoke = async ({ key, transport }: SiteGrant) => {
    setSaved(revokeSiteGrant(key))
    try {
      await disconnects[transport]?.(key.slice(transport.length + 1))
    } catch {
      // The grant is gone: whatever the site still asks is blocked.
    }
  }
  return (
    <Section title={t('perms.title')}>
      <div className="z-group">
        <p className="z-note">{t('perms.intro', { viewOnly: policyT('policy.level.view') })}</p>
        {!isSaved && <WarningBox tone="bad">{t('perms.notSaved')}</WarningBox>}
        <More title={`${t('perms.defaultsTitle')} · ${policyT(`policy.level.${defaults.level}`)}`}>
          <div className="z-group">
            <LevelPicker
              label={t('perms.defaultsTitle')}
              value={defaults}
              onChange={(change) => setSaved(setGrantDefaults({ ...defaults, ...change }))}
            />
            <p className="z-note">{t('perms.defaultsNote')}</p>
          </div>
        </More>
        {grants.length === 0 && <p className="z-note">{t('perms.none')}</p>}
        {grants.map((grant) => (
          <SiteGrantRow
            key={grant.key}
            grant={grant}
            open={grant.key === openKey}
            onToggle={() => setOpenKey(grant.key === openKey ? undefined : grant.key)}
            onChange={(patch) => setSaved(updateSiteGrant(grant.key, patch))}
            onRevoke={() => void revoke(grant)}
          />
        ))}
      </div>
    </Section>
  )
}
