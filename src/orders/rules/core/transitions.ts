// What becomes of a rule after a run, a failed run, an alert and a re-arm.

import type { Ask, BracketLeg, OrderRule } from './orderRule.ts'

export const MAX_RETRIES = 5
const FIRST_RETRY_MS = 30_000
const PRICE_RETRY_MS = 60_000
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
    ask: undefined,
    ...(txHash && { lastTxHash: txHash }),
    ...(leg && { firedLeg: leg }),
    ...(!isOver && rule.kind !== 'dca' && { awaitingReset: true }),
  }
}

/** A run that was sent and not confirmed is never retried by itself, and asks nobody to trade again. */
export function afterFailure(
  rule: OrderRule,
  error: string,
  now: number,
  { unconfirmedHash, ask }: { unconfirmedHash?: string; ask?: Ask | undefined } = {},
): OrderRule {
  const retries = rule.retries + 1
  if (unconfirmedHash)
    return { ...afterAlert(rule, error, now), retries, lastTxHash: unconfirmedHash, nextRetryAt: undefined }
  if (retries > MAX_RETRIES) return { ...afterAlert(rule, error, now, ask), retries }
  return {
    ...withError(rule, error, now),
    retries,
    status: 'armed',
    nextRetryAt: now + FIRST_RETRY_MS * 2 ** (retries - 1),
  }
}

/** The person is asked to trade. A recurring buy goes on with its next slot, any other rule waits for them. */
export function afterAlert(rule: OrderRule, alert: string, now: number, ask?: Ask): OrderRule {
  const told = withError(rule, alert, now, ask)
  return rule.kind === 'dca' && ask
    ? { ...atNextSlot(told, now), status: 'armed', retries: 0, nextRetryAt: undefined }
    : { ...told, status: 'alerting' }
}

/** The person has opened the trade: the vault doesn't make it, too. A recurring buy goes on with its next slot. */
export function afterOpening(rule: OrderRule, now: number): OrderRule {
  const opened = { ...rule, ask: { at: now, price: 0, ...rule.ask, openedAt: now }, nextRetryAt: undefined }
  return rule.kind === 'dca' ? atNextSlot(opened, now) : { ...opened, status: 'alerting' }
}

/** The market gives too little: the rule stays armed, and looks at the price anew. */
export function afterBadPrice(rule: OrderRule, alert: string, now: number, ask?: Ask): OrderRule {
  const isAsked = rule.ask && rule.ask.at >= slotBegan(rule, now)
  return { ...withError(rule, alert, now, isAsked ? rule.ask : ask), nextRetryAt: now + PRICE_RETRY_MS }
}

/** A recurring buy asks at each slot, any other rule once. */
const slotBegan = (rule: OrderRule, now: number): number =>
  rule.kind === 'dca' ? now - ((now - rule.nextRunAt) % rule.intervalMs) : 0

const withError = (rule: OrderRule, error: string, now: number, ask = rule.ask): OrderRule => ({
  ...rule,
  lastError: error.slice(0, MAX_ERROR_LENGTH),
  updatedAt: now,
  ask,
})

/** The person has dealt with the slot that alerted, so a recurring buy goes on with the next. */
export function afterRearm(rule: OrderRule, now: number): OrderRule {
  return {
    ...atNextSlot(rule, now),
    status: 'armed',
    retries: 0,
    nextRetryAt: undefined,
    lastError: undefined,
    ask: undefined,
    updatedAt: now,
  }
}

/** Moves a recurring buy that is due to its first slot after `now`: missed slots are skipped. */
function atNextSlot(rule: OrderRule, now: number): OrderRule {
  if (rule.kind !== 'dca' || rule.nextRunAt > now) return rule
  const slots = Math.floor((now - rule.nextRunAt) / rule.intervalMs) + 1
  return { ...rule, nextRunAt: rule.nextRunAt + slots * rule.intervalMs }
}
