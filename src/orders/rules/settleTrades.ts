import type { Payment } from '#chains/payments.ts'
import { isSameAsset } from '#core/chains/nativeToken.ts'
import type { PriceLimit } from '#swap/core/priceLimit.ts'

import { tradedSoFar } from './askedTrade.ts'
import { isBuy, type OrderRule, payOf, priceKey } from './core/orderRule.ts'
import { worstPrice } from './core/ruleAction.ts'
import { type Ask, askOf } from './core/ruleState.ts'
import { afterFire } from './core/transitions.ts'
import { changeRules } from './ruleStore.ts'

/** Of what a rule asked for. "All" leaves something for fees, and the person may round. */
const ENOUGH = 0.9

interface Opened {
  readonly rule: OrderRule
  readonly ask: Ask & { readonly openedAt: number }
}

/** Those whose trade was opened, the last one first. */
const opened = (rules: readonly OrderRule[]): Opened[] =>
  rules
    .flatMap((rule) => {
      const { openedAt, ...ask } = askOf(rule) ?? {}
      return openedAt === undefined ? [] : [{ rule, ask: { ...(ask as Ask), openedAt } }]
    })
    .toSorted((one, other) => other.ask.openedAt - one.ask.openedAt)

/** What the next swaps are held against: of each coin and side, the price of the rule that was opened last. */
export function promisedPrices(rules: readonly OrderRule[]): PriceLimit[] {
  const nameOf = (rule: OrderRule) => `${priceKey(rule.subject)} ${isBuy(rule)}`
  const all = opened(rules)
  return all.flatMap(({ rule, ask }) => {
    const isNext = all.find((one) => nameOf(one.rule) === nameOf(rule))?.rule === rule
    const usd = isNext ? worstPrice(rule, ask.leg) : undefined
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
  const hash = end?.hash ?? payment.hash
  const isCounted = rules.some(
    (rule) => rule.lastTxHash === hash || askOf(rule)?.parts?.some((part) => part.hash === hash),
  )
  // A rule trades the account's own coins.
  if (use !== 'swap' || isFromVault || end?.is !== 'done' || isCounted) return rules
  const its = opened(rules).filter(({ rule, ask }) => at >= ask.openedAt && isTradeOf(rule, payment))
  const found = its.find((one) => isWhole(one, payment)) ?? its[0]
  if (!found) return rules
  const { rule, ask } = found
  return rules.with(
    rules.indexOf(rule),
    isWhole(found, payment)
      ? afterTrade(found, { hash, at }, now)
      : withPart(rule, { ...ask, parts: [...(ask.parts ?? []), { hash, amount: payment.amount ?? 0 }] }, now),
  )
}

function afterTrade(
  { rule, ask }: Opened,
  { hash, at }: { hash: string; at: number },
  now: number,
): OrderRule {
  const { price, leg } = ask
  const fired = afterFire(rule, { price, leg, txHash: hash }, now)
  // A recurring buy that left before its next slot began doesn't answer for that one.
  return at < ask.at ? { ...fired, state: { is: 'asking', ask: { at: ask.at, price, leg } } } : fired
}

/** It goes on asking for the rest. */
const withPart = (rule: OrderRule, ask: Ask, now: number): OrderRule => ({
  ...rule,
  state: rule.state.is === 'retrying' ? { ...rule.state, ask } : { is: 'asking', ask },
  updatedAt: now,
})

/** Also with what was traded before. What was paid with another coin can't be compared. */
function isWhole({ rule, ask }: Opened, { amount, coin }: Payment): boolean {
  if (!ask.amount || amount === null || (isBuy(rule) && coin.symbol !== payOf(rule))) return true
  return tradedSoFar(ask) + amount >= ask.amount * ENOUGH
}

function isTradeOf(rule: OrderRule, { network, coin, gets }: Payment): boolean {
  const [chainId, token] = isBuy(rule) ? [gets?.network, gets?.address] : [network, coin.address]
  return chainId !== undefined && token !== undefined && isSameAsset({ chainId, token }, rule.subject)
}
