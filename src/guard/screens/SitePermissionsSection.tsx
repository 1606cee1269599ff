import './sites.css'

import { useState } from 'react'

import { More } from '#app/ui/More.tsx'
import { Section } from '#app/ui/Section.tsx'
import { toast } from '#app/ui/toast.ts'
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

const UNSAVED_TOAST_MS = 12_000

/** How each transport ends a connection, given the site's origin or the WalletConnect topic. */
export type Disconnects = Partial<Record<Transport, (id: string) => unknown>>

export function SitePermissionsSection({ disconnects = {} }: { disconnects?: Disconnects }) {
  const t = useDappT()
  const policyT = usePolicyT()
  const grants = Object.values(usePermissions().grants).toSorted((a, b) => b.createdAt - a.createdAt)
  const [openKey, setOpenKey] = useState<string>()
  const defaults = defaultGrantChoice()

  const tellUnless = (isSaved: boolean) => {
    if (!isSaved) toast(t('perms.notSaved'), 'alert', UNSAVED_TOAST_MS)
  }
  const revoke = async ({ key, transport }: SiteGrant) => {
    tellUnless(revokeSiteGrant(key))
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
        <More title={`${t('perms.defaultsTitle')} · ${policyT(`policy.level.${defaults.level}`)}`}>
          <div className="z-group">
            <LevelPicker
              label={t('perms.defaultsTitle')}
              value={defaults}
              onChange={(change) => tellUnless(setGrantDefaults({ ...defaults, ...change }))}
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
            onChange={(patch) => tellUnless(updateSiteGrant(grant.key, patch))}
            onRevoke={() => void revoke(grant)}
          />
        ))}
      </div>
    </Section>
  )
}
