// A hit whose trade the person makes: what is proposed.

import type { AgentAction } from '#core/agent/agentAction.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { isBuy, isVaultSale, type OrderRule, priceKey } from './core/orderRule.ts'
import { ruleAction } from './core/ruleAction.ts'
import { type Ask, askOf } from './core/ruleState.ts'

export const heldRow = ({ subject }: OrderRule, portfolio: Portfolio | undefined): PortfolioRow | undefined =>
  portfolio?.rows.find(
    ({ chainId, token }) => priceKey({ chainId, token: token.address }) === priceKey(subject),
  )

/** What the main account holds. Nothing while it isn't known. */
export function heldAmount(rule: OrderRule, portfolio: Portfolio | undefined): number | undefined {
  const { subject, createdAt } = rule
  return heldRow(rule, portfolio)?.ui || (hasAnswered(portfolio, subject.chainId, createdAt) ? 0 : undefined)
}

/** Only then does a missing row mean that the token isn't held: a tab in the background reads no balances. */
function hasAnswered(portfolio: Portfolio | undefined, chain: string, since: number): boolean {
  if (!portfolio || portfolio.fetchedAt < since || portfolio.pendingChains?.includes(chain)) return false
  return !portfolio.chainErrors.some(({ chainId }) => chainId === chain)
}

/** The coins of a sale are gone, as after another rule has sold them. */
export const isSoldOut = (rule: OrderRule, portfolio: Portfolio | undefined): boolean =>
  !isBuy(rule) && !isVaultSale(rule) && heldAmount(rule, portfolio) === 0

/** Nothing where the person can't make it: the vault's coins are sold by the vault, and what may have landed by nobody. */
export function tradeByHand(rule: OrderRule, portfolio: Portfolio | undefined): AgentAction | undefined {
  if (isVaultSale(rule) || rule.state.is === 'trading' || isSoldOut(rule, portfolio)) return undefined
  const action = ruleAction(rule, heldAmount(rule, portfolio))
  const { amount, parts } = askOf(rule) ?? {}
  if (!amount || !parts || action['amount'] === 'all') return action
  // 0.3 less 0.1 would be 0.19999999999999998, which no coin can pay.
  return { ...action, amount: numToPlain(Number((amount - tradedSoFar({ parts })).toPrecision(12))) }
}

export const tradedSoFar = ({ parts = [] }: Pick<Ask, 'parts'>): number =>
  parts.reduce((sum, { amount }) => sum + amount, 0)

/** The person has opened its trade since then, so nobody else makes it. */
export const isOpenedSince = (rule: OrderRule, time: number): boolean =>
  (askOf(rule)?.openedAt ?? -Infinity) >= time
