import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'

/** A send failed, and the router keeps a permission that it was granted on the way. */
export class LeftoverPermissionError extends Error {
  override readonly name = 'LeftoverPermissionError'
  readonly original: unknown

  constructor(original: unknown) {
    super('leftover permission')
    this.original = original
  }
}

export const loopErrorText = (error: unknown, market: LoopMarket): string =>
  error instanceof LeftoverPermissionError
    ? joinSentences(planErrorText(error.original, market), t('action.leftover'))
    : planErrorText(error, market)

function planErrorText(error: unknown, { debt: { symbol: sym } }: LoopMarket): string {
  if (!(error instanceof PlanError) || !error.code) return humanizeError(error, { gas: 'MON' })
  const {
    need = '',
    have = '',
    back = '',
    deposit = '',
    pct = '',
    max,
    hf = '',
    min = '',
    reason = '',
    short = '',
  } = error.info
  return {
    'quote-unavailable': t('err.quote'),
    'no-route': t('err.noRoute'),
    'insufficient-balance': t('err.balance', { sym, need, have }),
    'exit-too-costly': t('err.exitCostly', { back, deposit, pct, max: max ?? '', sym }),
    'exit-impossible': t('err.exitImpossible'),
    'sale-short': t('err.saleShort', { short, sym }),
    'takes-all': t('err.stakeShort', { sym }),
    'thin-health': t('err.health', { hf, min }),
    'over-limit': t('err.overLimit'),
    'no-liquidity': t('err.liquidity', { max: max ?? '0' }),
    paused: t('err.paused'),
    'off-price': t('err.offPrice', { pct }),
    'subaccount-busy': t('err.busy'),
    amount: t('err.amount'),
    'bad-market': t('err.badMarket', { reason }),
    'no-position': t('err.noPosition'),
  }[error.code]
}
