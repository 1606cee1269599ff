import { englishNumber, isKnown, UNKNOWN, type Figure } from './englishNumber.ts'

/** An amount in whole tokens with at most so many decimals: 1,234.5679. */
export function formatAmount(amount: Figure, maxDecimals = 4): string {
  return isKnown(amount) ? englishNumber(amount, { maximumFractionDigits: maxDecimals }) : UNKNOWN
}

export function formatGroupAmount(amount: Figure): string {
  if (isKnown(amount) && amount !== 0 && amount < 0.0001) return '<0.0001'
  return formatAmount(amount, sizeOf(amount) < 1 ? 6 : sizeOf(amount) < 1000 ? 4 : 2)
}

/** The amount of one coin on its card: six decimals below one, else four. */
export function formatCoinAmount(amount: Figure): string {
  return formatAmount(amount, sizeOf(amount) < 1 ? 6 : 4)
}

/** Amounts of trades and loans, where little counts: at most `maxDecimals`, two from a thousand on, <0.000001. */
export function formatFineAmount(amount: Figure, maxDecimals = 6): string {
  if (isKnown(amount) && amount !== 0 && amount < 0.000001) return '<0.000001'
  return formatAmount(amount, sizeOf(amount) < 1000 ? maxDecimals : 2)
}

/** Any holding in a few characters: 1.23M, 12.3457, 0.012345, <0.000001, >999T. */
export function formatCompactAmount(amount: number): string {
  if (!isKnown(amount) || amount <= 0) return '0'
  if (amount < 0.000001) return '<0.000001'
  if (amount >= 1e15) return '>999T'
  return amount >= 1e6
    ? englishNumber(amount, { notation: 'compact', maximumFractionDigits: 2 })
    : formatAmount(amount, amount >= 1 ? 4 : 6)
}

function sizeOf(amount: Figure): number {
  return Math.abs(amount ?? 0)
}
