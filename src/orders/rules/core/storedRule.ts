import { isRecord } from '#lib/isRecord.ts'

import type { OrderRule } from './orderRule.ts'
import type { Ask, OpenRun, RuleState, RuleStatus } from './ruleState.ts'

export function isStoredRule(value: unknown): value is OrderRule {
  if (!isRecord(value) || !isRecord(value['subject'])) return false
  const { venue, chainId, token } = value['subject']
  return venue === 'spot' && typeof chainId === 'string' && typeof token === 'string'
}

/** What earlier versions stored in place of `state`. */
interface OldFields {
  status: RuleStatus
  awaitingReset?: boolean
  nextRetryAt?: number
  openRun?: OpenRun
  ask?: Ask
}

export function upToDate(stored: OrderRule): OrderRule {
  if (stored.state) return stored
  const { status, awaitingReset, nextRetryAt, openRun, ask, ...rule } = stored as OrderRule & OldFields
  const old = { status, awaitingReset, nextRetryAt, openRun, ask } as OldFields
  return { ...rule, state: stateOf(old, stored) } as OrderRule
}

function stateOf(old: OldFields, { kind, updatedAt }: OrderRule): RuleState {
  const { status, awaitingReset = false, nextRetryAt = 0, openRun: run, ask } = old
  if (status === 'fired') return { is: status }
  if (run) return { is: 'trading', run, orElse: status === 'alerting' ? 'asking' : status }
  if (status === 'cancelled') return { is: status }
  if (status === 'alerting') return { is: 'asking', ask: ask ?? { at: updatedAt, price: 0 } }
  if (nextRetryAt || (ask && kind !== 'dca')) return { is: 'retrying', at: nextRetryAt, ask }
  return ask ? { is: 'asking', ask } : { is: 'armed', awaitsReset: awaitingReset }
}
