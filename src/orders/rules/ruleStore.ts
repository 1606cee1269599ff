// Each owner's rules, newest first. Every write changes only its own rule in the list as it is stored, so that a pass
// and the panel never undo each other.

import { ordersKeys } from '#config/storageKeys/orders.ts'
import { attempt } from '#lib/attempt.ts'
import { listenTo } from '#lib/listenTo.ts'
import { recordList } from '#lib/recordList.ts'

import type { OrderRule } from './core/orderRule.ts'
import { isFinished, needsPerson } from './core/ruleState.ts'
import { isStoredRule } from './core/storedRule.ts'
import { afterCancel, afterRearm } from './core/transitions.ts'

const MAX_RULES = 100
const HISTORY_MS = 604_800_000

const listeners = new Set<() => void>()

const listOf = (owner: string) =>
  recordList({
    key: `${ordersKeys.rules}:${owner.toLowerCase()}`,
    keep: MAX_RULES,
    isSettled: isFinished,
    idOf: (rule) => rule.id,
    isItem: isStoredRule,
  })

export const listRules = (owner: string): Promise<readonly OrderRule[]> => listOf(owner).read()

/** Called after every save in this page. */
export function onOrdersChange(listener: () => void): () => void {
  return listenTo(listeners, listener)
}

export async function changeRules(
  owner: string,
  change: (rules: readonly OrderRule[]) => readonly OrderRule[],
): Promise<void> {
  await listOf(owner).change(change)
  for (const listener of listeners) attempt(listener)
}

/** Gives the rule as it was saved; nothing when it is gone, or when `change` gives nothing. */
export async function changeRule(
  owner: string,
  id: string,
  change: (rule: OrderRule) => OrderRule | undefined,
): Promise<OrderRule | undefined> {
  let saved: OrderRule | undefined
  await changeRules(owner, (rules) => rules.map((rule) => (rule.id === id && (saved = change(rule))) || rule))
  return saved
}

export const cancelRule = (owner: string, id: string): Promise<unknown> =>
  changeRule(owner, id, (rule) => afterCancel(rule, Date.now()))

export const rearmRule = (owner: string, id: string): Promise<unknown> =>
  changeRule(owner, id, (rule) => (needsPerson(rule) ? afterRearm(rule, Date.now()) : undefined))

export const forgetRule = (owner: string, id: string): Promise<void> =>
  changeRules(owner, (rules) => rules.filter((rule) => rule.id !== id))

/** Drops what finished more than a week ago. */
export async function pruneRules(owner: string, now = Date.now()): Promise<void> {
  const stays = (rule: OrderRule) => !isFinished(rule) || now - rule.updatedAt < HISTORY_MS
  if (!(await listRules(owner)).every(stays)) await changeRules(owner, (rules) => rules.filter(stays))
}
