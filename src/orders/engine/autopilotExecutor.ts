import { joinSentences } from '#app/i18n/joinSentences.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { UserError } from '#lib/UserError.ts'
import { isVaultSale, type OrderRule, unattendedEligible } from '#orders/rules/core/orderRule.ts'
import { shareOf, stopPrice, worstPrice } from '#orders/rules/core/ruleAction.ts'
import { describeRule } from '#orders/rules/describeRule.ts'
import type { AutopilotOutcome, UnattendedRun } from '#orders/unattendedModes.ts'
import { declineReceipt } from '#receipts/settleReceipt.ts'

import type { RuleExecutor } from './ordersHost.ts'
import { engineT as t } from './texts.ts'

/** Runs a Monad rule through the agent vault while autopilot is on. Any other becomes an alert. */
export function autopilotExecutor(
  runAutopilot: (run: UnattendedRun) => Promise<AutopilotOutcome>,
): RuleExecutor {
  return async ({ hit: { rule, leg }, action, host, beforeBroadcast }) => {
    await useSettingsStore.getState().loadAgent()
    if (!unattendedEligible(rule, isAutopilotOn()))
      return { ran: false, retry: false, alert: t(reasonToAsk(rule, action), rule.subject) }
    const share = shareOf(rule)
    const asked = share ? { ...action, amount: `${Math.round(share * 100)}%` } : action
    // Only the agent's own rules get a receipt.
    const receiptId = rule.source === 'agent' ? await openReceipt(rule, asked).catch(() => null) : null
    const outcome = await runAutopilot({
      action: asked,
      rule: {
        id: rule.id,
        slippageBps: rule.slippageBps,
        share,
        limitUsd: worstPrice(rule, leg),
        stopUsd: stopPrice(rule, leg),
        subject: rule.subject,
      },
      receiptId,
      account: host.account,
      portfolio: host.portfolio(),
      holdings: [],
      onStep: () => undefined,
      beforeBroadcast: async (hash, swap) => {
        await useSettingsStore.getState().loadAgent()
        if (!isAutopilotOn()) throw new UserError(t('off'))
        await beforeBroadcast({ hash, receiptId, swap })
      },
    })
    if (outcome.ran) return outcome
    const { reason, refusal, code, unconfirmedHash } = outcome
    if (unconfirmedHash) return { ran: false, retry: false, alert: reason, unconfirmedHash }
    // Left open, the next swap by hand would count as its approval.
    if (receiptId) void declineReceipt(receiptId)
    const isStuck = isVaultSale(rule) && refusal && !code
    const alert = isStuck ? joinSentences(reason, t('bringBack')) : reason
    return { ran: false, retry: !refusal, alert, isBadPrice: code === 'price' }
  }
}

const isAutopilotOn = () => useSettingsStore.getState().agent.autopilot

function reasonToAsk(rule: OrderRule, { amount }: AgentAction) {
  if (isVaultSale(rule)) return 'vaultOff'
  if (amount === undefined) return 'notHeld'
  if (!isAutopilotOn()) return 'off'
  return rule.subject.chainId === 'monad' ? 'yours' : 'outside'
}

async function openReceipt(rule: OrderRule, { tool, ...args }: AgentAction): Promise<string> {
  const { proposeReceipt } = await import('#receipts/proposeReceipt.ts')
  const permissions = useSettingsStore.getState().agent
  const prompt = `Rule ${rule.id}: ${describeRule(rule)}`
  return proposeReceipt({ tool, args }, { provider: 'local', model: 'orders-engine', permissions, prompt })
}
