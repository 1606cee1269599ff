/*
 * Judges stored rules against price ticks and tells which fire now and which have changed. Each
 * watched rule is judged on its own: a recurring buy by the clock, a bracket by its two levels,
 * the others by one trigger that may trail the price. Nothing is stored or mutated here, so a
 * moved mark or a re-armed state is lost unless the caller keeps `updated`.
 */
import { type OrderRule, priceKey } from './orderRule.ts'
import { askOf, type BracketLeg, isWatched } from './ruleState.ts'

export const DEFAULT_MAX_STALE_MS = 90_000
export const DEFAULT_HYSTERESIS_BPS = 25

export interface PriceTick {
  readonly key: string
  readonly price: number
  readonly at: number
}

export interface RuleHit {
  readonly rule: OrderRule
  /** 0 for a recurring buy without a price. */
  readonly price: number
  readonly leg?: BracketLeg | undefined
  readonly reason: string
}

type TriggerRule = Exclude<OrderRule, { kind: 'oco' | 'dca' }>
type Verdict = { hit?: RuleHit; changed?: OrderRule }

/** Which armed rules fire, and which changed: a trailing mark that moved, or a rule that may fire again. */
export function evaluate(
  rules: readonly OrderRule[],
  ticks: readonly PriceTick[],
  now: number,
  { maxStaleMs = DEFAULT_MAX_STALE_MS, hysteresisBps = DEFAULT_HYSTERESIS_BPS } = {},
): { fire: RuleHit[]; updated: OrderRule[] } {
  // A tick exactly 90 seconds old still counts by default. With only older ones a rule has no
  // price and, unless it is a recurring buy, is left as it is.
  const latest = latestTicks(ticks.filter(({ at }) => now - at <= maxStaleMs))
  const verdicts = rules
    .filter((rule) => isWatched(rule) && !(rule.state.is === 'retrying' && rule.state.at > now))
    .map((rule): Verdict => {
      const price = latest.get(priceKey(rule.subject))?.price
      if (rule.kind === 'dca')
        return now >= rule.nextRunAt ? { hit: { rule, price: price ?? 0, reason: 'scheduled' } } : {}
      if (price === undefined) return {}
      return rule.kind === 'oco'
        ? judgeBracket(rule, price, now)
        : judgeTrigger(rule, price, now, hysteresisBps)
    })
  return {
    fire: verdicts.flatMap(({ hit }) => hit ?? []),
    updated: verdicts.flatMap(({ changed }) => changed ?? []),
  }
}

export function liveTrigger(rule: TriggerRule): number {
  if (rule.kind !== 'trailing') return rule.trigger
  // With a mark of 200 and 10 %, a sell triggers at 180 and a buy at 220.
  return rule.mark * (1 + (rule.side === 'sell' ? -rule.trailPct : rule.trailPct) / 100)
}

export function formatRulePrice(price: number): string {
  return price.toLocaleString(
    'en-US',
    price >= 1000 ? { maximumFractionDigits: 2 } : { maximumSignificantDigits: 6 },
  )
}

function latestTicks(ticks: readonly PriceTick[]): Map<string, PriceTick> {
  const latest = new Map<string, PriceTick>()
  for (const tick of ticks) {
    const isPrice = Number.isFinite(tick.price) && tick.price > 0
    // Ticks may come in any order; of two with the same time, the first stays.
    if (isPrice && tick.at > (latest.get(tick.key)?.at ?? -Infinity)) latest.set(tick.key, tick)
  }
  return latest
}

function judgeBracket(rule: Extract<OrderRule, { kind: 'oco' }>, price: number, now: number): Verdict {
  const hit = (leg: BracketLeg, name: string, level: number) => ({
    hit: { rule, price, leg, reason: `${name} ${formatRulePrice(level)} hit at ${formatRulePrice(price)}` },
  })
  // The stop is looked at first, so it wins if a price meets both levels.
  if (price <= rule.stopLoss) return hit('stop', 'stop', rule.stopLoss)
  if (price >= rule.takeProfit) return hit('take_profit', 'take-profit', rule.takeProfit)
  return askOf(rule) ? { changed: armedAgain(rule, now) } : {}
}

function judgeTrigger(stored: TriggerRule, price: number, now: number, hysteresisBps: number): Verdict {
  // The mark moves before the trigger is worked out. A sell that trails by 10 % from 100 and sees
  // 120 is judged against 108, not 90. An unmoved rule comes back as the same object, which the
  // next line relies on.
  const rule = withBestMark(stored, price, now)
  const moved = rule === stored ? {} : { changed: rule }
  const trigger = liveTrigger(rule)
  const below = firesBelow(rule)
  if (rule.state.is === 'armed' && rule.state.awaitsReset) {
    // After a hit the price must clear the trigger by this gap, or jitter around it would fire
    // again and again. At 25 basis points, a stop at 200 is armed again from 200.5 on.
    const gap = (trigger * hysteresisBps) / 10_000
    const isBack = below ? price >= trigger + gap : price <= trigger - gap
    return isBack ? { changed: armedAgain(rule, now) } : moved
  }
  // A price equal to the trigger fires. Short of it, a rule that was still asking is armed again,
  // and keeps a mark that has just moved.
  if (below ? price > trigger : price < trigger)
    return askOf(rule) ? { changed: armedAgain(rule, now) } : moved
  const crossing = `${below ? '≤' : '≥'} ${formatRulePrice(trigger)} at ${formatRulePrice(price)}`
  return {
    ...moved,
    hit: { rule, price, reason: rule.kind === 'trailing' ? `trailing ${crossing}` : crossing },
  }
}

/** The price is back: there is nothing left to ask, and the next hit counts. */
const armedAgain = (rule: OrderRule, now: number): OrderRule => ({
  ...rule,
  state: { is: 'armed' },
  lastError: undefined,
  updatedAt: now,
})

function withBestMark(rule: TriggerRule, price: number, now: number): TriggerRule {
  if (rule.kind !== 'trailing') return rule
  const isBetter = rule.side === 'sell' ? price > rule.mark : price < rule.mark
  return isBetter ? { ...rule, mark: price, updatedAt: now } : rule
}

function firesBelow(rule: TriggerRule): boolean {
  // A limit buy waits for a fall and a limit sale for a rise. Trailing is the other way round: a
  // sale fires on the drop from the high, a buy on the climb from the low.
  if (rule.kind === 'limit') return rule.side === 'buy'
  return rule.kind === 'trailing' ? rule.side === 'sell' : rule.kind === 'stop'
}
