// What becomes of a rule after a run, a failed run, an alert and a re-arm.

import type { BracketLeg, OrderRule } from './orderRule.ts'

export const MAX_RETRIES = 5
const FIRST_RETRY_MS = 30_000
const MAX_ERROR_LENGTH = 200

export function afterFire(
  rule: OrderRule,
  { price, leg, txHash }: { price: number; leg?: BracketLeg | undefined; txHash?: string },
  now: number,
): OrderRule {
  const fires = rule.fires + 1
  const isOver = rule.kind === 'oco' || fires >= rule.maxFires
  return {
    ...atNextSlot(rule, now),
    status: isOver ? 'fired' : 'armed',
    fires,
    retries: 0,
    lastFiredAt: now,
    lastFirePrice: price,
    updatedAt: now,
    nextRetryAt: undefined,
    lastError: undefined,
    openRun: undefined,
    ...(txHash && { lastTxHash: txHash }),
    ...(leg && { firedLeg: leg }),
    ...(!isOver && rule.kind !== 'dca' && { awaitingReset: true }),
  }
}

/** A run that was sent and not confirmed is never retried by itself. */
export function afterFailure(
  rule: OrderRule,
  error: string,
  now: number,
  { unconfirmedHash }: { unconfirmedHash?: string } = {},
): OrderRule {
  const retries = rule.retries + 1
  const alerting = { ...afterAlert(rule, error, now), retries }
  if (unconfirmedHash) return { ...alerting, lastTxHash: unconfirmedHash, nextRetryAt: undefined }
  if (retries > MAX_RETRIES) return alerting
  return { ...alerting, status: 'armed', nextRetryAt: now + FIRST_RETRY_MS * 2 ** (retries - 1) }
}

export function afterAlert(rule: OrderRule, alert: string, now: number): OrderRule {
  return { ...rule, status: 'alerting', lastError: alert.slice(0, MAX_ERROR_LENGTH), updatedAt: now }
}

/** The person has dealt with the slot that alerted, so a recurring buy goes on with the next. */
export function afterRearm(rule: OrderRule, now: number): OrderRule {
  return {
    ...atNextSlot(rule, now),
    status: 'armed',
    retries: 0,
    nextRetryAt: undefined,
    lastError: undefined,
    updatedAt: now,
  }
}

/** Moves a recurring buy that is due to its first slot after `now`: missed slots are skipped. */
function atNextSlot(rule: OrderRule, now: number): OrderRule {
  if (rule.kind !== 'dca' || rule.nextRunAt > now) return rule
  const slots = Math.floor((now - rule.nextRunAt) / rule.intervalMs) + 1
  return { ...rule, nextRunAt: rule.nextRunAt + slots * rule.intervalMs }
}
