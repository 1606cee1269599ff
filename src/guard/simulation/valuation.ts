// What a request takes out of the wallet, in dollars: what leaves, less what verifiably comes back.

import { usdValueOf } from '#lib/amounts/dollars.ts'

import type { AssetFacts } from './assetFacts.ts'
import { tokenAmountText } from './core/tokenAmountText.ts'
import { t } from './texts.ts'

export interface ValuationLine {
  readonly label: string
  /** With its sign. */
  readonly amountText: string
  readonly out: boolean
  readonly usd: number | null
  readonly verified: boolean
}

export interface Valuation {
  /** What counts against the cap; null when it can't be measured. */
  readonly outUsd: number | null
  readonly grossOutUsd: number
  readonly verifiedInUsd: number
  readonly lines: readonly ValuationLine[]
  /** Why something can't be measured, or how it was counted. */
  readonly notes: readonly string[]
}

export function usdOf({ decimals, price }: AssetFacts, amount: bigint): number | null {
  return decimals === undefined ? null : usdValueOf(amount, decimals, price)
}

function amountWithSymbol({ symbol, decimals }: AssetFacts, amount: bigint): string {
  return decimals === undefined
    ? t('raw', { amount, symbol })
    : `${tokenAmountText(amount, decimals)} ${symbol}`
}

export function valuationLine(facts: AssetFacts, delta: bigint): ValuationLine {
  const out = delta < 0n
  const amount = out ? -delta : delta
  return {
    label: facts.symbol,
    amountText: (out ? '−' : '+') + amountWithSymbol(facts, amount),
    out,
    usd: usdOf(facts, amount),
    verified: facts.verified,
  }
}

/** A bounded allowance counts as an outflow of its full amount. */
export function allowanceLine(facts: AssetFacts, amount: bigint): ValuationLine {
  return {
    label: t('allowance', { symbol: facts.symbol }),
    amountText: t('allows', { amount: amountWithSymbol(facts, amount) }),
    out: true,
    usd: usdOf(facts, amount),
    verified: false,
  }
}

export function valuationTotals(
  lines: readonly ValuationLine[],
  { nftOut = 0, unreadable }: { nftOut?: number; unreadable?: string | undefined } = {},
): Valuation {
  const priced = lines.filter(({ usd }) => Number.isFinite(usd))
  const sum = (some: readonly ValuationLine[]) =>
    some.reduce((total, { usd }) => total + Math.max(0, usd ?? 0), 0)
  const grossOutUsd = sum(priced.filter(({ out }) => out))
  const verifiedInUsd = sum(priced.filter(({ out, verified }) => !out && verified))
  const notes = [
    ...lines
      .filter((line) => line.out && !priced.includes(line))
      .map(({ label }) => t('noPriceForCap', { label })),
    ...(nftOut > 0 ? [nftOut === 1 ? t('nftOut.one') : t('nftOut.other', { count: nftOut })] : []),
    ...(unreadable ? [unreadable] : []),
  ]
  const outUsd = notes.length > 0 ? null : Math.max(0, grossOutUsd - verifiedInUsd)
  return { outUsd, grossOutUsd, verifiedInUsd, lines, notes }
}

export const unmeasured = (why: string): Valuation => valuationTotals([], { unreadable: why })

/** What comes back in one doesn't make up for what leaves in the other. */
export function addValuations(a: Valuation, b: Valuation): Valuation {
  return {
    outUsd: a.outUsd === null || b.outUsd === null ? null : a.outUsd + b.outUsd,
    grossOutUsd: a.grossOutUsd + b.grossOutUsd,
    verifiedInUsd: a.verifiedInUsd + b.verifiedInUsd,
    lines: [...a.lines, ...b.lines],
    notes: [...new Set([...a.notes, ...b.notes])],
  }
}
