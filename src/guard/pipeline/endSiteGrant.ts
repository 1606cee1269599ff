import { grantOf, revokeSiteGrant } from '#guard/permissions/sitePermissions.ts'

import { t } from './texts.ts'
import { useSiteQueue } from './useSiteQueue.ts'

/** No revocation is recorded, so the site starts afresh when it connects again. */
export function endSiteGrant(key: string): void {
  if (grantOf(key) && !revokeSiteGrant(key, false))
    useSiteQueue.setState({ notice: { why: t('endNotSaved') } })
}
