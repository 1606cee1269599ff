import type { AgentAction } from '#core/agent/agentAction.ts'
import { plainAmountText } from '#lib/amounts/displayNumber.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'

import { liveTrigger } from './evaluate.ts'
import { isBuy, isWhole, type OrderRule, payOf } from './orderRule.ts'
import type { BracketLeg } from './ruleState.ts'

const SHARE_PLACES = 9

/** The trade of a fired rule. A share of a holding that isn't known has no amount: it must never become "all". */
export function ruleAction(rule: OrderRule, held?: number): AgentAction {
  const { token, chainId: chain, decimals } = rule.subject
  if (rule.kind === 'dca' || ('side' in rule && rule.side === 'buy'))
    return { tool: 'buy_by_address', token, chain, pay: payOf(rule), amount: numToPlain(rule.amount ?? 0) }
  const sell = { tool: 'sell', token, chain }
  if (rule.kind === 'limit') return { ...sell, amount: numToPlain(rule.amount) }
  if (isWhole(rule.fraction)) return { ...sell, amount: 'all' }
  if (!held) return sell
  return { ...sell, amount: shareText(held, rule.fraction, decimals) }
}

/**
 * The worst price that a fired rule accepts for one of its coin. A limit is kept to exactly, a take-profit within its
 * slippage. Nothing for a rule that takes the market's price.
 */
export function worstPrice(rule: OrderRule, leg?: BracketLeg): number | undefined {
  if (rule.kind === 'limit') return rule.trigger
  const target = rule.kind === 'oco' ? rule.takeProfit : rule.kind === 'take_profit' && rule.trigger
  if (!target || leg === 'stop') return undefined
  return target * (1 - rule.slippageBps / 10_000)
}

/** The price that a stop waits for. Where the market pays clearly more, whoever named the price that hit was wrong. */
export function stopPrice(rule: OrderRule, leg?: BracketLeg): number | undefined {
  if (rule.kind === 'oco') return leg === 'stop' ? rule.stopLoss : undefined
  return rule.kind === 'stop' || (rule.kind === 'trailing' && !isBuy(rule)) ? liveTrigger(rule) : undefined
}

/** Markets and those who pay are seldom further apart. */
const APART = 1.03

export const isClearlyAbove = (price: number, other: number): boolean => price > other * APART

/**
 * The trigger of a rule that takes the market's price, and whether it hits below. Any other is held to a price of its own
 * by its trade.
 */
export function marketTrigger(
  rule: OrderRule,
  leg?: BracketLeg,
): { price: number; isBelow: boolean } | undefined {
  const stop = stopPrice(rule, leg)
  if (stop !== undefined) return { price: stop, isBelow: true }
  return rule.kind === 'trailing' ? { price: liveTrigger(rule), isBelow: false } : undefined
}

export const shareText = (held: number, share: number, decimals: number): string =>
  plainAmountText(held * share, Math.min(SHARE_PLACES, decimals))

/** Nothing for a rule that buys, names its amount or sells all. */
export function shareOf(rule: OrderRule): number | undefined {
  return 'fraction' in rule && !isBuy(rule) && !isWhole(rule.fraction) ? rule.fraction : undefined
}
