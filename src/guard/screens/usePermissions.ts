import { useLayoutEffect } from 'react'

import {
  type PermissionsRecord,
  followPermissions,
  useSitePermissionsStore,
} from '#guard/permissions/sitePermissions.ts'

export function usePermissions(): PermissionsRecord {
  useLayoutEffect(followPermissions, [])
  return useSitePermissionsStore()
}
