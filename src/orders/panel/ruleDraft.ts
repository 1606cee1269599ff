import { normalizeAmountText } from '#lib/amounts/amountInput.ts'
import { proposedAmount, proposedPrice } from '#lib/amounts/proposedFigure.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import type { OrderPrefill } from '#orders/orderPrefill.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'
import {
  DEFAULT_SLIPPAGE_BPS,
  type Holder,
  priceKey,
  type RuleFields,
  type RuleKind,
  type RuleTerms,
  type Side,
} from '#orders/rules/core/orderRule.ts'

export interface RuleDraft {
  readonly holder: Holder
  /** The price key of the chosen holding. */
  readonly token: string | undefined
  readonly kind: RuleKind
  readonly side: Side
  readonly trigger: string
  readonly takeProfit: string
  readonly stopLoss: string
  readonly trailPct: string
  readonly amount: string
  readonly runs: string
  readonly fraction: number
  readonly pay: string
  readonly intervalMs: number
  readonly slippageBps: number
}

export const DAY_MS = 86_400_000

export function startingDraft(initial: OrderPrefill = {}): RuleDraft {
  const { subject, kind = 'stop', side = sideOf(kind), intervalMs = DAY_MS } = initial
  const pay = payNamed(initial.pay)
  const isBuy = buys({ kind, side })
  return {
    holder: 'wallet',
    token: subject && priceKey(subject),
    kind,
    side,
    trigger: fieldText(initial.trigger),
    takeProfit: fieldText(initial.takeProfit),
    stopLoss: fieldText(initial.stopLoss),
    trailPct: trailText(initial.trailPct),
    amount: amountOf(initial, isBuy ? pay : subject?.symbol),
    runs: fieldText(initial.runs ?? '10'),
    fraction: isBuy ? 1 : shareOf(initial),
    pay: pay ?? 'USDC',
    intervalMs,
    slippageBps: DEFAULT_SLIPPAGE_BPS,
  }
}

/** Such a rule trades another coin than the one that it watches. */
export const buys = ({ kind, side }: Pick<RuleDraft, 'kind' | 'side'>): boolean =>
  kind === 'dca' || ((kind === 'limit' || kind === 'trailing') && side === 'buy')

export const sideOf = (kind: RuleKind): Side => (kind === 'limit' ? 'buy' : 'sell')

export function fieldsOf(draft: RuleDraft, current: number | undefined, now: number): RuleFields {
  const runs = draft.kind === 'dca' && { maxFires: Math.round(numberOf(draft.runs)) }
  const { slippageBps, holder } = draft
  return { ...termsOf(draft, current ?? 0, now), ...runs, slippageBps, holder }
}

function termsOf(draft: RuleDraft, mark: number, now: number): RuleTerms {
  const { kind, side, fraction, intervalMs } = draft
  const [trigger, amount] = [numberOf(draft.trigger), numberOf(draft.amount)]
  switch (kind) {
    case 'stop':
    case 'take_profit':
      return { kind, trigger, fraction }
    case 'oco':
      return { kind, takeProfit: numberOf(draft.takeProfit), stopLoss: numberOf(draft.stopLoss), fraction }
    case 'trailing':
      return {
        kind,
        side,
        trailPct: numberOf(draft.trailPct),
        mark,
        fraction,
        ...(side === 'buy' && { amount }),
      }
    case 'limit':
      return { kind, side, trigger, amount }
    case 'dca':
      return { kind, amount, intervalMs, nextRunAt: now }
  }
}

/** In the coin that pays; 0 for a sale. */
export const spentPerBuy = (draft: RuleDraft): number => (buys(draft) ? numberOf(draft.amount) : 0)

/** What the rule trades when it hits, in dollars. `held` is the whole holding, `payPrice` that of the coin that a buy spends. */
export function usdAtHit(draft: RuleDraft, { current = 0, held = 0, payPrice = 0 }): number {
  const { kind, fraction, trigger, takeProfit } = draft
  if (buys(draft)) return spentPerBuy(draft) * payPrice
  const price = kind === 'trailing' ? current : numberOf(kind === 'oco' ? takeProfit : trigger)
  return (kind === 'limit' ? numberOf(draft.amount) : held * fraction) * price
}

function numberOf(text = ''): number {
  const bare = text.replace(/[$%\s]/g, '')
  return Number(normalizeAmountText(bare) || bare)
}

/** Nothing for a name that no known coin has: a rule that pays with it would never buy. */
function payNamed(name = 'USDC'): string | undefined {
  const wanted = name
    .trim()
    .toUpperCase()
    .replace(/^(?:\$|USD|DOLLARS?)$/, 'USDC')
  return BUNDLED_TOKENS.find(({ symbol }) => symbol.toUpperCase() === wanted)?.symbol
}

/** "100 MON" are not 100 of the coin that the rule spends, nor of whatever is picked where the named one isn't held. */
function amountOf({ amount = '' }: OrderPrefill, coin: string | undefined): string {
  return coin ? normalizeAmountText(proposedAmount(amount, coin)) : ''
}

/** All, unless something else was asked for. What can't be read, or is no share, is none: the person chooses it. */
function shareOf({ fraction, amount }: OrderPrefill): number {
  const asked = (fraction ?? amount ?? 'all').trim()
  if (/^(?:all|max)$/i.test(asked)) return 1
  const isPercent = asked.endsWith('%')
  if (!fraction && !isPercent) return 0
  const written = numberOf(asked)
  const share = isPercent || written > 1 ? written / 100 : written
  // 1,000 are so many coins, and not all of them.
  return share > 0 && share <= 1 ? Math.max(0.01, share) : 0
}

/** "0.1" may mean 10 %, and a rule that trails by 0.1 % would sell at once. */
function trailText(text = '10%'): string {
  const percent = fieldText(text.replace('%', ''))
  return text.includes('%') || Number(percent) >= 1 ? percent : ''
}

/** The agent may write "$1,200" or "0,5"; a field takes plain decimals. A stop at "10%" is not one at $10. */
function fieldText(text: string | undefined): string {
  const value = Number(proposedPrice(text))
  return Number.isFinite(value) && value > 0 ? numToPlain(value) : ''
}
