// A hit whose trade the person makes: what is proposed, and which trade settles the rule.

import { requestProposal } from '#app/session/proposalRequest.ts'
import type { Payment } from '#chains/payments.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { isSameAsset } from '#core/chains/nativeToken.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { PriceLimit } from '#swap/core/priceLimit.ts'

import { isBuy, isVaultSale, needsPerson, type OrderRule, priceKey } from './core/orderRule.ts'
import { ruleAction, worstPrice } from './core/ruleAction.ts'
import { afterFire, afterOpening } from './core/transitions.ts'
import { changeRule, changeRules } from './ruleStore.ts'

/** What the main account holds. Nothing while it isn't known. */
export function heldAmount(
  { subject, createdAt }: OrderRule,
  portfolio: Portfolio | undefined,
): number | undefined {
  const key = priceKey(subject)
  const row = portfolio?.rows.find(
    ({ chainId, token }) => priceKey({ chainId, token: token.address }) === key,
  )
  return row?.ui || (hasAnswered(portfolio, subject.chainId, createdAt) ? 0 : undefined)
}

/**
 * Only then does a missing row mean that the token isn't held. A tab in the background reads no balances, and another may have
 * bought it since and armed the rule.
 */
function hasAnswered(portfolio: Portfolio | undefined, chain: string, since: number): boolean {
  if (!portfolio || portfolio.fetchedAt < since || portfolio.pendingChains?.includes(chain)) return false
  return !portfolio.chainErrors.some(({ chainId }) => chainId === chain)
}

/** The coins of a sale are gone, as after another rule has sold them. */
export const isSoldOut = (rule: OrderRule, portfolio: Portfolio | undefined): boolean =>
  !isBuy(rule) && !isVaultSale(rule) && heldAmount(rule, portfolio) === 0

/** Nothing where the person can't make it: the vault's coins are sold by the vault, and what may have landed by nobody. */
export function tradeByHand(rule: OrderRule, portfolio: Portfolio | undefined): AgentAction | undefined {
  if (isVaultSale(rule) || rule.openRun || isSoldOut(rule, portfolio)) return undefined
  return ruleAction(rule, heldAmount(rule, portfolio))
}

/** The person has opened its trade since then, so nobody else makes it. */
export const isOpenedSince = ({ ask }: OrderRule, time: number): boolean =>
  ask?.openedAt !== undefined && ask.openedAt >= time

/**
 * From then on it's the person's, also if they come back to the panel an hour later. Not for a rule that was cancelled or
 * settled meanwhile, nor while the vault makes its trade.
 */
export async function openAskedTrade(rule: OrderRule, action: AgentAction): Promise<void> {
  const asked = await changeRule(rule.owner, rule.id, (stored) =>
    needsPerson(stored) && !stored.openRun ? afterOpening(stored, Date.now()) : undefined,
  )
  if (asked) requestProposal(action, 'engine')
}

/** Those whose trade was opened, the last one first: the next swap of a coin is that rule's. */
const opened = (rules: readonly OrderRule[]) =>
  rules
    .filter((rule) => needsPerson(rule) && rule.ask?.openedAt !== undefined)
    .toSorted((one, other) => (other.ask?.openedAt ?? 0) - (one.ask?.openedAt ?? 0))

/** What the next swaps are held against: of each coin and side, the price of the rule that they settle. */
export function promisedPrices(rules: readonly OrderRule[]): PriceLimit[] {
  const nameOf = (rule: OrderRule) => `${priceKey(rule.subject)} ${isBuy(rule)}`
  const all = opened(rules)
  return all.flatMap((rule) => {
    const isNext = all.find((one) => nameOf(one) === nameOf(rule)) === rule
    const usd = isNext ? worstPrice(rule, rule.ask?.leg) : undefined
    const { chainId, token } = rule.subject
    return usd ? { chainId, token, usd, isSale: !isBuy(rule) } : []
  })
}

/** A swap of its coin that began after its trade was opened is the rule's. Of the account's own payments, the oldest first. */
export function settleAskedTrades(
  owner: string,
  payments: readonly Payment[],
  now = Date.now(),
): Promise<void> {
  return changeRules(owner, (rules) => payments.reduce((left, payment) => settled(left, payment, now), rules))
}

function settled(rules: readonly OrderRule[], payment: Payment, now: number): readonly OrderRule[] {
  const { use, at, end, isFromVault } = payment
  const txHash = end?.hash ?? payment.hash
  // A rule trades the account's own coins.
  if (
    use !== 'swap' ||
    isFromVault ||
    end?.is !== 'done' ||
    rules.some(({ lastTxHash }) => lastTxHash === txHash)
  )
    return rules
  const rule = opened(rules).find((one) => at >= (one.ask?.openedAt ?? Infinity) && isTradeOf(one, payment))
  if (!rule) return rules
  const { at: askedAt = 0, price = 0, leg } = rule.ask ?? {}
  const fired = afterFire(rule, { price, leg, txHash }, now)
  // A recurring buy that left before its next slot began doesn't answer for that one.
  const ask = at < askedAt ? { at: askedAt, price, leg } : undefined
  return rules.with(rules.indexOf(rule), { ...fired, ask })
}

function isTradeOf(rule: OrderRule, { network, coin, gets }: Payment): boolean {
  const [chainId, token] = isBuy(rule) ? [gets?.network, gets?.address] : [network, coin.address]
  return chainId !== undefined && token !== undefined && isSameAsset({ chainId, token }, rule.subject)
}
