// One pass over an account's rules: settle what was left open, read prices, run what fires.

import { withLockIfFree } from '#lib/withLock.ts'
import { EMPTY_REPORT, type TickReport } from '#orders/loop/ordersLoop.ts'
import { evaluate, type PriceTick, type RuleHit } from '#orders/rules/core/evaluate.ts'
import { type OrderRule, ownerOf, priceKey } from '#orders/rules/core/orderRule.ts'
import { askOf, isWatched } from '#orders/rules/core/ruleState.ts'
import { describeRuleLocal } from '#orders/rules/describeRule.ts'
import { changeRules, listRules } from '#orders/rules/ruleStore.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { isFarFrom } from '#portfolio/load/withoutJumps.ts'
import type { PriceSource } from '#portfolio/market/prices.ts'

import type { OrdersHost, RuleExecutor } from './ordersHost.ts'
import { readTicks } from './readTicks.ts'
import { noteHit, runHit } from './runHit.ts'
import { type RunLookUp, settleOpenRun } from './settleOpenRun.ts'
import { engineT as t } from './texts.ts'

export interface Engine {
  readonly prices: PriceSource
  /** For tokens that no market lists. */
  readonly launchpads: PriceSource
  /** The prices of both, without a memory. */
  readonly pricesNow: () => PriceSource
  readonly execute: RuleExecutor
  readonly lookUp: RunLookUp
}

/** As long as other prices are remembered. */
const HELD_PRICE_MS = 120_000

/** One pass at a time for an owner, in all tabs together: another gets the empty report at once. */
export function tick(engine: Engine, host: OrdersHost, now = Date.now()): Promise<TickReport> {
  return withLockIfFree(
    `zelvar-orders-pass:${ownerOf(host.account).toLowerCase()}`,
    () => pass(engine, host, now),
    () => EMPTY_REPORT,
  )
}

async function pass(
  { prices, launchpads, pricesNow, execute, lookUp }: Engine,
  host: OrdersHost,
  now: number,
): Promise<TickReport> {
  const owner = ownerOf(host.account)
  const report = { ...EMPTY_REPORT }
  const count = async (ending: Promise<readonly (keyof TickReport)[]>) => {
    // A rule whose ending can't be saved keeps its open run, which the next pass looks up.
    for (const name of (await ending.catch(console.error)) ?? []) report[name]++
  }

  const rules = await listRules(owner)
  for (const rule of rules)
    if (rule.state.is === 'trading') await count(settleOpenRun(rule, rule.state.run, lookUp, host, now))

  const armed = rules.filter(isWatched)
  const told = await readTicks(armed, prices, now)
  const known = [...told, ...heldPrices(armed, told, host.portfolio(), now)]
  // Beside a loaded model the portfolio isn't read.
  const ticks = [...known, ...(await readTicks(unpriced(armed, known), launchpads, now))]
  const { fire: remembered, updated } = evaluate(armed, ticks, now)
  const sure = await withoutJumps(updated, armed, pricesNow, now)
  if (sure.length > 0) await saveUpdates(owner, sure, host)
  // Its hit was told, as while another account was open.
  for (const rule of host.isElsewhere ? [] : armed)
    if (askOf(rule) && sure.some((next) => next.id === rule.id && !askOf(next)))
      host.notify(t('back'), describeRuleLocal(rule), 'positive')
  const fire = remembered.length > 0 ? await stillFiring(remembered, pricesNow(), now) : []
  const run = host.isElsewhere ? noteHit : (hit: RuleHit) => runHit(hit, execute, host, now)
  for (const hit of fire) if (host.isOpen()) await count(run(hit, host, now))
  return {
    ...report,
    evaluated: armed.length,
    fired: fire.length,
    unpriced: unpriced(armed, ticks).length,
  }
}

const unpriced = (armed: readonly OrderRule[], ticks: readonly PriceTick[]) =>
  armed.filter((rule) => rule.kind !== 'dca' && !hasTick(ticks, rule))

const hasTick = (ticks: readonly PriceTick[], { subject }: OrderRule) =>
  ticks.some(({ key }) => key === priceKey(subject))

/** Markets don't know every coin on a launchpad's curve, nor every stock. The portfolio, which asks more places, may. */
function heldPrices(
  rules: readonly OrderRule[],
  told: readonly PriceTick[],
  portfolio: Portfolio | undefined,
  at: number,
): PriceTick[] {
  if (!portfolio || at - portfolio.fetchedAt > HELD_PRICE_MS) return []
  const missing = new Set(
    rules.filter((rule) => !hasTick(told, rule)).map(({ subject }) => priceKey(subject)),
  )
  return portfolio.rows.flatMap(({ chainId, token, usd, ui, priceStaleSince }) => {
    const key = priceKey({ chainId, token: token.address })
    return missing.has(key) && usd && ui && !priceStaleSince ? { key, price: usd / ui, at } : []
  })
}

/** Prices are remembered for two minutes, so what fires is judged again by new ones. Without an answer a hit stands. */
async function stillFiring(hits: readonly RuleHit[], prices: PriceSource, now: number): Promise<RuleHit[]> {
  const rules = hits.map(({ rule }) => rule)
  const ticks = await readTicks(rules, prices, now)
  const { fire } = evaluate(rules, ticks, now)
  return hits.flatMap((hit) => {
    const isPriced = hasTick(ticks, hit.rule)
    return fire.find(({ rule }) => rule.id === hit.rule.id) ?? (isPriced ? [] : hit)
  })
}

/**
 * A trailing rule keeps its best price, so a single wrong one would make it trade at the next right one. Where that price
 * has more than doubled or halved, new prices decide.
 */
async function withoutJumps(
  updated: readonly OrderRule[],
  armed: readonly OrderRule[],
  pricesNow: () => PriceSource,
  now: number,
): Promise<readonly OrderRule[]> {
  const jumped = armed.filter((rule) => {
    const next = updated.find(({ id }) => id === rule.id)
    return rule.kind === 'trailing' && next?.kind === 'trailing' && isFarFrom(next.mark, rule.mark)
  })
  if (jumped.length === 0) return updated
  const again = evaluate(jumped, await readTicks(jumped, pricesNow(), now), now).updated
  return [...updated.filter(({ id }) => jumped.every((rule) => rule.id !== id)), ...again]
}

/**
 * Only a pass edits a watched rule, so one that is still watched is as it was read. What hit while another account is open is
 * told until its own is, wherever the price goes.
 */
function saveUpdates(
  owner: string,
  updated: readonly OrderRule[],
  { isElsewhere }: OrdersHost,
): Promise<void> {
  return changeRules(owner, (rules) =>
    rules.map((rule) => {
      const next = isWatched(rule) && updated.find(({ id }) => id === rule.id)
      return next ? { ...next, ...(isElsewhere && askOf(rule) && { state: rule.state }) } : rule
    }),
  )
}
