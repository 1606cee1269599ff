// A hit whose trade the person makes: what is proposed, and which trade settles the rule.

import { requestProposal } from '#app/session/proposalRequest.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { SwapRecord } from '#portfolio/activity/swapRecords.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { PriceLimit } from '#swap/core/priceLimit.ts'

import { isBuy, isVaultSale, needsPerson, type OrderRule, priceKey } from './core/orderRule.ts'
import { ruleAction, worstPrice } from './core/ruleAction.ts'
import { afterFire } from './core/transitions.ts'
import { changeRule, changeRules } from './ruleStore.ts'

/** Meanwhile an armed rule doesn't make the trade that the person is looking at. */
const HAND_MS = 600_000

export function heldAmount({ subject }: OrderRule, portfolio: Portfolio | undefined): number | undefined {
  const key = priceKey(subject)
  return portfolio?.rows.find(({ chainId, token }) => priceKey({ chainId, token: token.address }) === key)?.ui
}

/** Nothing where the person can't make it: the vault's coins are sold by the vault, and what may have landed by nobody. */
export function tradeByHand(rule: OrderRule, portfolio: Portfolio | undefined): AgentAction | undefined {
  return isVaultSale(rule) || rule.openRun ? undefined : ruleAction(rule, heldAmount(rule, portfolio))
}

/** Not for a rule that was cancelled or settled meanwhile. */
export async function openAskedTrade(rule: OrderRule, action: AgentAction): Promise<void> {
  const now = Date.now()
  const asked = await changeRule(rule.owner, rule.id, (stored) => {
    if (!needsPerson(stored)) return undefined
    const ask = { at: now, price: 0, ...stored.ask, openedAt: now }
    return { ...stored, ask, ...(stored.kind !== 'dca' && { nextRetryAt: now + HAND_MS }) }
  })
  if (asked) requestProposal(action, 'engine')
}

/** The next swap of the coin settles the rule, and is held against what the rule promised. */
export function promisedPrices(rules: readonly OrderRule[]): PriceLimit[] {
  return rules.flatMap((rule) => {
    const usd = needsPerson(rule) && rule.ask?.openedAt ? worstPrice(rule, rule.ask.leg) : undefined
    const { chainId, token } = rule.subject
    return usd ? { chainId, token, usd, isSale: !isBuy(rule) } : []
  })
}

/** A swap of its coin that began after its trade was opened is the rule's. */
export function settleAskedTrade(owner: string, swap: SwapRecord, now = Date.now()): Promise<void> {
  const isItsTrade = (rule: OrderRule) => {
    const [chain, symbol] = isBuy(rule)
      ? [swap.toChainId ?? swap.fromChainId, swap.outSymbol]
      : [swap.fromChainId, swap.inSymbol]
    const { chainId, symbol: wanted } = rule.subject
    return chain === chainId && symbol.toLowerCase() === wanted.toLowerCase()
  }
  return changeRules(owner, (rules) => {
    const settled = rules.find(
      (rule) => needsPerson(rule) && swap.ts >= (rule.ask?.openedAt ?? Infinity) && isItsTrade(rule),
    )
    if (!settled) return rules
    const { price = 0, leg } = settled.ask ?? {}
    return rules.with(rules.indexOf(settled), afterFire(settled, { price, leg, txHash: swap.hash }, now))
  })
}
