// The two endings in which money has moved or may have. Both keep a cancel that came in between.

import type { TickReport } from '#orders/ordersLoop.ts'
import type { OpenRun, OrderRule } from '#orders/rules/core/orderRule.ts'
import { afterFailure, afterFire } from '#orders/rules/core/transitions.ts'
import { describeRuleLocal } from '#orders/rules/describeRule.ts'
import { changeRule } from '#orders/rules/ruleStore.ts'

import type { OrdersHost } from './ordersHost.ts'
import { engineT as t } from './texts.ts'

/** What an ending adds to the pass's report. */
export type Counts = readonly (keyof TickReport)[]

export async function endAsRun(
  rule: OrderRule,
  { price, leg, hash, summary }: Pick<OpenRun, 'price' | 'leg' | 'hash'> & { summary: string },
  host: OrdersHost,
  now: number,
): Promise<Counts> {
  const saved = await changeRule(rule.owner, rule.id, (stored) => {
    const fired = afterFire(stored, { price, leg, txHash: hash }, now)
    return stored.status === 'cancelled' && fired.status === 'armed'
      ? { ...fired, status: 'cancelled' }
      : fired
  })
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
  await changeRule(rule.owner, rule.id, (stored) => ({
    ...afterFailure(stored, alert, now, { unconfirmedHash: run.hash }),
    ...(stored.status === 'cancelled' && { status: 'cancelled' }),
    openRun: { ...stored.openRun, ...run, reported: true },
  }))
  host.notify(t('check', rule.subject), `${run.reason}. ${alert}`, 'alert')
  return ['alerted']
}
