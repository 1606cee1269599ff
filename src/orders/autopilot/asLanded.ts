import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { Deal } from '#lib/terms.ts'

import type { AutopilotBatch } from './autopilotBatch.ts'
import { autopilotT as t } from './texts.ts'

/** With what a swap really brought in place of its quote, where the balances could be read. */
export function asLanded(batch: AutopilotBatch, deal: Deal | undefined): AutopilotBatch {
  // The last change is what arrived.
  const came = deal?.changes.at(-1)?.by
  if (batch.family !== 'swap' || came === undefined) return batch
  const { from, to, amount, provider } = batch.meta
  const out = displayNumber(came > 0n ? came : 0n, to.decimals)
  const figures = { amount: numToPlain(amount), from: from.symbol, out: formatAmount(out, 6), to: to.symbol }
  const summary = t('swapped', { ...figures, provider })
  return {
    ...batch,
    summary: deal?.breach ? t('broken', { summary }) : summary,
    meta: { ...batch.meta, out, outAmountRaw: String(came) },
  }
}
