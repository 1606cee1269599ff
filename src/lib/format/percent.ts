import { englishNumber, isKnown, UNKNOWN, type Figure } from './englishNumber.ts'
import { signedText } from './signedText.ts'

/** 12.5 reads 12.50%. */
export function formatPercent(percent: Figure, decimals = 2): string {
  if (!isKnown(percent)) return UNKNOWN
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals, useGrouping: false }
  return `${englishNumber(percent, digits)}%`
}

/** How a price moved: ▲ 2.4%, ▼ 0.3%, 0.0%. Empty while that is not known. */
export function formatChange(percent: Figure, decimals = 1): string {
  return isKnown(percent) ? signedText(percent, (size) => formatPercent(size, decimals), ['▼ ', '▲ ']) : ''
}
