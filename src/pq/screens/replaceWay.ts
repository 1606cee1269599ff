import { pqHotKeyRotateSoon } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import type { PqWay } from './PqOverview.tsx'

/** The way to the next everyday key, once there is one to replace. */
export function replaceWay(hotKey: { hotUses: number } | undefined): PqWay<'replace'> | false {
  if (!hotKey) return false
  const isWorn = pqHotKeyRotateSoon(hotKey)
  return {
    task: 'replace',
    icon: 'key',
    name: t(isWorn ? 'replaceSoon' : 'replace'),
    note: t('replaceNote'),
    pinned: isWorn,
  }
}
