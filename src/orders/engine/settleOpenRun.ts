import type { OrderRule } from '#orders/rules/core/orderRule.ts'
import { askOf, isFinished, isUnclear, type OpenRun } from '#orders/rules/core/ruleState.ts'
import { afterAlert, afterFailure, afterNothing, isCancelled } from '#orders/rules/core/transitions.ts'
import { changeRule } from '#orders/rules/ruleStore.ts'

import { type Counts, endAsRun, endAsUnconfirmed } from './endings.ts'
import type { OrdersHost } from './ordersHost.ts'
import { engineT as t } from './texts.ts'

/** "missing": the node says that it doesn't know the trade. "unknown": it waits for a block, or nobody answered. */
export type RunLookUp = (
  run: OpenRun,
  rule: OrderRule,
) => Promise<'done' | 'reverted' | 'missing' | 'unknown'>

/** A rule that the person armed again waits this long for a missing trade, whose signature has expired by then. */
export const GIVE_UP_MS = 600_000
const LOOK_FOR_MS = 86_400_000

/** Looks up a trade whose end the engine didn't see. */
export async function settleOpenRun(
  rule: OrderRule,
  run: OpenRun,
  lookUp: RunLookUp,
  host: OrdersHost,
  now: number,
): Promise<Counts> {
  const [age, waits] = [now - run.at, isUnclear(rule)]
  if (waits && age > LOOK_FOR_MS) return []
  const found = await lookUp(run, rule).catch(() => 'unknown' as const)
  if (found === 'done') return endAsRun(rule, { ...run, summary: t('landed') }, host, now)
  if (found === 'reverted') return endAsReverted(rule, run, host, now)
  if (!run.reported) return endAsUnconfirmed(rule, run, t('unconfirmed'), host, now)
  const isLost = found === 'missing' ? age >= GIVE_UP_MS : isCancelled(rule) && age > LOOK_FOR_MS
  if (isLost && !waits)
    await changeRule(rule.owner, rule.id, (stored) => afterNothing(stored, { is: 'armed' }))
  return []
}

async function endAsReverted(rule: OrderRule, run: OpenRun, host: OrdersHost, now: number): Promise<Counts> {
  const ask = { at: now, price: run.price, leg: run.leg }
  const saved = await changeRule(rule.owner, rule.id, (stored) => {
    const closed = { ...afterNothing(stored, { is: 'armed' }), lastTxHash: run.hash }
    if (isFinished(closed)) return closed
    return (isUnclear(stored) ? afterAlert : afterFailure)(closed, t('reverted'), now, ask)
  })
  if (saved && askOf(saved)?.at === now)
    host.notify(t('check', rule.subject), `${run.reason}. ${t('reverted')}`, 'alert', { rule: saved })
  return ['failed']
}
