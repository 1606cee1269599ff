/*
 * Builds a rule from the given fields, checks it and puts it into its owner's stored list. The
 * rule is made before the checks because validation works on the finished rule.
 */
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { randomId } from '#lib/randomId.ts'
import { UserError } from '#lib/UserError.ts'

import {
  newRule,
  type OrderRule,
  type OrderSubject,
  type RuleFields,
  type RuleSource,
} from './core/orderRule.ts'
import { priceAddressOf } from './priceAddressOf.ts'
import { changeRules } from './ruleStore.ts'
import { rulesT as t } from './texts.ts'
import { validateRule } from './validateRule.ts'

/** Throws everything that speaks against the rule in one message, and then stores nothing. */
export async function armRule(
  owner: string,
  subject: OrderSubject,
  fields: RuleFields,
  { source = 'user', current }: { source?: RuleSource | undefined; current?: number | undefined } = {},
): Promise<OrderRule> {
  const rule = newRule(randomId(), owner, subject, source, Date.now(), fields)
  const faults = validateRule(rule, current)
  // A recurring buy runs by the clock and fires even without a price; the other kinds would wait
  // forever for a tick.
  if (rule.kind !== 'dca' && !priceAddressOf(subject)) faults.push(t('bad.unpriced', { who: subject.symbol }))
  if (faults.length > 0) throw new UserError(joinSentences(...faults))
  await changeRules(owner, (rules) => [rule, ...rules])
  return rule
}
