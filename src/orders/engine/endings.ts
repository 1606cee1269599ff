// The two endings in which money has moved or may have. Both keep a cancel that came in between.

import type { OrderRule } from '#orders/rules/core/orderRule.ts'
import type { OpenRun } from '#orders/rules/core/ruleState.ts'
import { afterFire, afterUnclear } from '#orders/rules/core/transitions.ts'
import { describeRuleLocal } from '#orders/rules/describeRule.ts'
import { changeRule } from '#orders/rules/ruleStore.ts'

import type { OrdersHost } from './ordersHost.ts'
import { engineT as t } from './texts.ts'

/** What a pass counts. */
export type Counts = readonly ('ran' | 'alerted' | 'failed')[]

export async function endAsRun(
  rule: OrderRule,
  { price, leg, hash, summary }: Pick<OpenRun, 'price' | 'leg' | 'hash'> & { summary: string },
  host: OrdersHost,
  now: number,
): Promise<Counts> {
  const saved = await changeRule(rule.owner, rule.id, (stored) =>
    afterFire(stored, { price, leg, txHash: hash }, now),
  )
  host.notify(t('ran'), `${describeRuleLocal(saved ?? rule)} — ${summary}`, 'positive')
  return ['ran']
}

/** Proposes nothing: the panel would trade a second time. */
export async function endAsUnconfirmed(
  rule: OrderRule,
  run: OpenRun,
  alert: string,
  host: OrdersHost,
  now: number,
): Promise<Counts> {
  const saved = await changeRule(rule.owner, rule.id, (stored) => {
    const known = stored.state.is === 'trading' ? stored.state.run : undefined
    return afterUnclear(stored, { ...known, ...run }, alert, now)
  })
  host.notify(t('check', rule.subject), `${run.reason}. ${alert}`, 'alert', { rule: saved ?? rule })
  return ['alerted']
}
