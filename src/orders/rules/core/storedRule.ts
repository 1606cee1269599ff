import { isRecord } from '#lib/isRecord.ts'

import type { OrderRule } from './orderRule.ts'

export function isStoredRule(value: unknown): value is OrderRule {
  if (!isRecord(value) || !isRecord(value['subject']) || !isRecord(value['state'])) return false
  const { venue, chainId, token } = value['subject']
  const isHeld = value['holder'] === 'wallet' || value['holder'] === 'vault'
  return isHeld && venue === 'spot' && typeof chainId === 'string' && typeof token === 'string'
}
