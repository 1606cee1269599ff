import type { OrderRule } from './orderRule.ts'
import { stopPrice } from './ruleAction.ts'
import {
  type Ask,
  askOf,
  type BracketLeg,
  isFinished,
  type OpenRun,
  type RuleState,
  statusOf,
} from './ruleState.ts'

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
    state: isOver
      ? { is: 'fired' }
      : isCancelled(rule)
        ? { is: 'cancelled' }
        : { is: 'armed', awaitsReset: rule.kind !== 'dca' },
    fires,
    retries: 0,
    lastFiredAt: now,
    lastFirePrice: price,
    updatedAt: now,
    lastError: undefined,
    ...(txHash && { lastTxHash: txHash }),
    ...(leg && { firedLeg: leg }),
  }
}

/** Its trade surely never was: the rule is as it was `before`, unless it was cancelled meanwhile. */
export function afterNothing(rule: OrderRule, before: RuleState): OrderRule {
  if (rule.state.is !== 'trading') return rule
  return { ...rule, state: rule.state.orElse === 'cancelled' ? { is: 'cancelled' } : before }
}

/** It tries again by itself, later each time, and at last asks the person. */
export function afterFailure(rule: OrderRule, error: string, now: number, ask: Ask): OrderRule {
  const retries = rule.retries + 1
  if (retries > MAX_RETRIES) return afterAlert({ ...rule, retries }, error, now, ask)
  const at = now + FIRST_RETRY_MS * 2 ** (retries - 1)
  return { ...withError(rule, error, now), retries, state: { is: 'retrying', at, ask: askOf(rule) } }
}

/** Its trade may be on chain: it is neither repeated nor asked for, and the person is told to look. */
export function afterUnclear(rule: OrderRule, run: OpenRun, alert: string, now: number): OrderRule {
  return {
    ...withError(rule, alert, now),
    retries: rule.retries + 1,
    lastTxHash: run.hash,
    state: {
      is: 'trading',
      run: { ...run, reported: true },
      orElse: isCancelled(rule) ? 'cancelled' : 'asking',
    },
  }
}

/** The person is asked to trade. A recurring buy goes on with its next slot, any other rule waits for them. */
export function afterAlert(rule: OrderRule, alert: string, now: number, ask: Ask): OrderRule {
  const retries = rule.kind === 'dca' ? 0 : rule.retries
  return { ...atNextSlot(withError(rule, alert, now), now), retries, state: { is: 'asking', ask } }
}

/** The person has opened the trade, about `amount`: the vault doesn't make it, too. */
export function afterOpening(rule: OrderRule, amount: number | undefined, now: number): OrderRule {
  const asked: Ask = askOf(rule) ?? { at: now, price: 0 }
  const whole = asked.parts ? asked.amount : amount
  return {
    ...atNextSlot(rule, now),
    state: { is: 'asking', ask: { ...asked, amount: whole, openedAt: now } },
  }
}

/** The market gives too little: the rule stays armed, and looks at the price anew. A stop does so in the next pass. */
export function afterBadPrice(rule: OrderRule, alert: string, now: number, ask?: Ask): OrderRule {
  const asked = askOf(rule)
  const isAsked = asked && asked.at >= slotBegan(rule, now)
  const isStop = stopPrice(rule, ask?.leg) !== undefined
  return {
    ...withError(rule, alert, now),
    state: { is: 'retrying', at: now + (isStop ? 0 : PRICE_RETRY_MS), ask: isAsked ? asked : ask },
  }
}

/** The person has dealt with what it asked. A trade that may still land is waited for first. */
export function afterRearm(rule: OrderRule, now: number): OrderRule {
  const { state } = rule
  return {
    ...atNextSlot(rule, now),
    state: state.is === 'trading' ? { ...state, orElse: 'armed' } : { is: 'armed' },
    retries: 0,
    lastError: undefined,
    updatedAt: now,
  }
}

/** A trade that is on its way may still land, and then it has run. */
export function afterCancel(rule: OrderRule, now: number): OrderRule {
  const { state } = rule
  if (isFinished(rule)) return rule
  return {
    ...rule,
    state: state.is === 'trading' ? { ...state, orElse: 'cancelled' } : { is: 'cancelled' },
    updatedAt: now,
  }
}

export const isCancelled = (rule: OrderRule): boolean => statusOf(rule) === 'cancelled'

/** A recurring buy asks at each slot, any other rule once. */
const slotBegan = (rule: OrderRule, now: number): number =>
  rule.kind === 'dca' ? now - ((now - rule.nextRunAt) % rule.intervalMs) : 0

const withError = (rule: OrderRule, error: string, now: number): OrderRule => ({
  ...rule,
  lastError: error.slice(0, MAX_ERROR_LENGTH),
  updatedAt: now,
})

/** Moves a recurring buy that is due to its first slot after `now`: missed slots are skipped. */
function atNextSlot(rule: OrderRule, now: number): OrderRule {
  if (rule.kind !== 'dca' || rule.nextRunAt > now) return rule
  const slots = Math.floor((now - rule.nextRunAt) / rule.intervalMs) + 1
  return { ...rule, nextRunAt: rule.nextRunAt + slots * rule.intervalMs }
}
