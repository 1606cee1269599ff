import { isKnown, UNKNOWN, type Figure } from './englishNumber.ts'

/** 12.5 reads 12.50%. */
export function formatPercent(percent: Figure, decimals = 2): string {
  return isKnown(percent) ? `${percent.toFixed(decimals)}%` : UNKNOWN
}

/** How a price moved: ▲ 2.4%, ▼ 0.3%. Empty while that is not known. */
export function formatChange(percent: Figure, decimals = 1): string {
  return isKnown(percent) ? `${percent < 0 ? '▼' : '▲'} ${formatPercent(Math.abs(percent), decimals)}` : ''
}
