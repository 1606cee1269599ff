/*
 * Checks an order rule's own numbers and returns a text for each demand it fails, so an empty
 * array means that it passed. Checks shared by the kinds come first, then those that the rule's
 * kind adds. Each is a pair of a result and its text, and the pairs are all built before the
 * failed ones are picked, so one call reports several faults together.
 */
import { formatRulePrice } from './core/evaluate.ts'
import { isBuy, type OrderRule, payOf } from './core/orderRule.ts'
import { rulesT as t } from './texts.ts'

const MAX_SLIPPAGE_BPS = 1000
const MIN_INTERVAL_MS = 300_000
const MAX_RUNS = 1000

type Check = readonly [holds: boolean, otherwise: string]

/** Without a current price, nothing is checked against one. */
export function validateRule(rule: OrderRule, current = 0): string[] {
  // A 'dca' rule skips the shared run check, because its own branch tests the lower and upper
  // bound under another text.
  const checks: Check[] = [
    [rule.slippageBps >= 0 && rule.slippageBps <= MAX_SLIPPAGE_BPS, t('bad.slippage')],
    [rule.kind === 'dca' || rule.maxFires >= 1, t('bad.fires')],
    [!isBuy(rule) || payOf(rule) !== rule.subject.symbol, t('bad.sameCoin')],
    ...checksOfKind(rule, current),
  ]
  return checks.flatMap(([holds, otherwise]) => (holds ? [] : [otherwise]))
}

/**
 * With a price of 0 both comparisons hold, so a rule can be checked before a price is known. They
 * are strict: at a price of 100, a level of exactly 100 is neither below nor above.
 */
function checksOfKind(rule: OrderRule, price: number): Check[] {
  const current = formatRulePrice(price)
  const isBelow = (level: number) => !price || level < price
  const isAbove = (level: number) => !price || level > price
  switch (rule.kind) {
    case 'stop':
      return [
        [isPositive(rule.trigger), t('bad.stopPrice')],
        share(rule),
        [isBelow(rule.trigger), t('bad.stopAbove', { current })],
      ]
    case 'take_profit':
      return [
        [isPositive(rule.trigger), t('bad.tpPrice')],
        share(rule),
        [isAbove(rule.trigger), t('bad.tpBelow', { current })],
      ]
    // A buy must wait below the market and a sell above it. At a price of 100, a buy at 90 passes
    // and one at 110 fails.
    case 'limit':
      return [
        [isPositive(rule.trigger), t('bad.limitPrice')],
        [isPositive(rule.amount), t('bad.limitAmount')],
        [(rule.side === 'buy' ? isBelow : isAbove)(rule.trigger), t(`bad.fills.${rule.side}`, { current })],
      ]
    // A sell needs no amount here. For a buy, a missing one counts as 0 and fails.
    case 'trailing':
      return [
        [rule.trailPct > 0 && rule.trailPct < 100, t('bad.trail')],
        [isPositive(rule.mark), t('bad.mark')],
        share(rule),
        [rule.side === 'sell' || isPositive(rule.amount ?? 0), t('bad.trailAmount')],
      ]
    // The order of the two prices has its own check because the last one can't catch a swapped
    // pair without a current price. At 100, a stop of 90 with a profit level of 120 passes both.
    case 'oco':
      return [
        [isPositive(rule.takeProfit) && isPositive(rule.stopLoss), t('bad.bracketPrices')],
        share(rule),
        [rule.takeProfit > rule.stopLoss, t('bad.bracketOrder')],
        [isBelow(rule.stopLoss) && isAbove(rule.takeProfit), t('bad.bracketOutside', { current })],
      ]
    case 'dca':
      return [
        [isPositive(rule.amount), t('bad.dcaAmount')],
        [rule.intervalMs >= MIN_INTERVAL_MS, t('bad.dcaInterval')],
        [rule.maxFires >= 1 && rule.maxFires <= MAX_RUNS, t('bad.dcaRuns')],
      ]
  }
}

/**
 * Infinity and NaN fail here too, which a plain comparison with 0 would not ensure for Infinity.
 */
const isPositive = (value: number) => Number.isFinite(value) && value > 0
const share = ({ fraction }: { fraction: number }): Check => [
  fraction > 0 && fraction <= 1,
  t('bad.fraction'),
]
