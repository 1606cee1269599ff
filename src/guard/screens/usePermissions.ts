import { useLayoutEffect } from 'react'

import {
  type PermissionsRecord,
  followPermissions,
  useSitePermissionsStore,
} from '#guard/permissions/sitePermissions.ts'

/** The stored grants, drawn again whenever this tab or another changes them. */
export function usePermissions(): PermissionsRecord {
  useLayoutEffect(followPermissions, [])
  return useSitePermissionsStore()
}
