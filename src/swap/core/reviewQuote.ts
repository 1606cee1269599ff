import { usdValueOf } from '#lib/amounts/dollars.ts'

export interface QuoteSides {
  payRaw: bigint
  payDecimals: number
  /** Dollars for one token; null where none is known. */
  payPrice: number | null
  /** Dollars that the network and a bridge take on top, in the network's coin. */
  feeUsd?: number | null | undefined
  outRaw: bigint
  outDecimals: number
  outPrice: number | null
  /** The least that the trade may give, in the token that comes out. */
  minRaw: bigint
}

export interface QuoteReview {
  payUsd: number | null
  feeUsd: number
  /** With the fees on top. */
  spentUsd: number | null
  outUsd: number | null
  minUsd: number | null
  /** What of the value is lost on the way, in percent. Below zero it grows. */
  valueGapPct: number | null
  tone: 'ok' | 'attention' | 'alert'
}

const ATTENTION_PCT = 1
const ALERT_PCT = 5

export function reviewQuote(quote: QuoteSides): QuoteReview {
  const payUsd = usdValueOf(quote.payRaw, quote.payDecimals, quote.payPrice)
  const outUsd = usdValueOf(quote.outRaw, quote.outDecimals, quote.outPrice)
  const minUsd = usdValueOf(quote.minRaw, quote.outDecimals, quote.outPrice)
  const feeUsd = quote.feeUsd ?? 0
  const spentUsd = payUsd === null ? null : payUsd + feeUsd
  return { payUsd, feeUsd, spentUsd, outUsd, minUsd, ...valueGap(spentUsd, outUsd) }
}

export function valueGap(
  payUsd: number | null,
  outUsd: number | null,
): Pick<QuoteReview, 'valueGapPct' | 'tone'> {
  const valueGapPct = payUsd && outUsd !== null ? (1 - outUsd / payUsd) * 100 : null
  return { valueGapPct, tone: toneOf(valueGapPct) }
}

function toneOf(gap: number | null): QuoteReview['tone'] {
  if (gap === null) return 'ok'
  // Dollars are inexact in their last digits, and a gap of exactly five percent counts.
  const pct = Math.round(gap * 1e6) / 1e6
  if (pct >= ALERT_PCT) return 'alert'
  // What looks much too good is a wrong price or a trap.
  return pct >= ATTENTION_PCT || pct <= -ALERT_PCT ? 'attention' : 'ok'
}
