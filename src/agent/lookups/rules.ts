import { dataBlock, sanitizeUntrusted } from '#agent/prompt/framing.ts'
import { describeRule } from '#orders/rules/describeRule.ts'
import { ownerOf } from '#orders/rules/core/orderRule.ts'
import { statusOf } from '#orders/rules/core/ruleState.ts'
import { listRules } from '#orders/rules/ruleStore.ts'

import { type Lookup, NO_ACCOUNT } from './lookup.ts'

export interface RuleLine {
  readonly status: string
  readonly source: string
  readonly description: string
}

export const lookUp: Lookup = async (_, { account }) => {
  if (!account) return NO_ACCOUNT
  const rules = await listRules(ownerOf(account))
  return rulesText(
    rules.map((rule) => ({ source: rule.source, status: statusOf(rule), description: describeRule(rule) })),
  )
}

export function rulesText(rules: readonly RuleLine[]): string {
  if (rules.length === 0)
    return 'No rules are armed on this device. (Stops, take-profits, limit buys and DCA are armed from Trade → Orders & rules; you can propose one with protect_position or set_rule.)'
  const armed = rules.filter(({ status }) => status === 'armed').length
  const lines = rules
    .slice(0, 20)
    .map(
      ({ status, description, source }) =>
        `- [${status}] ${sanitizeUntrusted(description, 160)}${source === 'agent' ? ' (proposed by the agent)' : ''}`,
    )
  return dataBlock('rules on this device', [`${armed} armed of ${rules.length} total:`, ...lines].join('\n'))
}
