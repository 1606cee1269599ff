// The terminal's short forms. A feed gives 0 for what it doesn't know.

import { signedText } from '#lib/format/signedText.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'

export function compactNumber(x: number): string {
  if (!Number.isFinite(x) || x === 0) return '—'
  if (x >= 1e9) return `${(x / 1e9).toFixed(2)}B`
  if (x >= 1e6) return `${(x / 1e6).toFixed(2)}M`
  return x >= 1e3 ? `${(x / 1e3).toFixed(1)}K` : x.toFixed(0)
}

/**
 * The dollar sign goes in only before a digit, so a dash stays a bare dash.
 */
export const compactUsd = (x: number): string => compactNumber(x).replace(/^(?=\d)/, '$')

export const priceText = (x: number): string => (Number.isFinite(x) && x > 0 ? formatUsdPrice(x) : '—')

/**
 * Half an hour gives 30m, 47 hours 47h and 48 hours 2d. A brand-new pool shows 1m, never 0m.
 */
export function poolAgeText(hours: number): string {
  if (!Number.isFinite(hours)) return '—'
  if (hours < 1) return `${Math.max(1, Math.round(hours * 60))}m`
  return hours < 48 ? `${Math.round(hours)}h` : `${Math.round(hours / 24)}d`
}

/**
 * A trade stamped ahead of the local clock counts as 0s.
 */
export function tradeAgeText(atMs: number, nowMs: number): string {
  const seconds = Math.max(0, (nowMs - atMs) / 1000)
  if (seconds < 60) return `${Math.round(seconds)}s`
  return seconds < 3600 ? `${Math.round(seconds / 60)}m` : `${Math.round(seconds / 3600)}h`
}

export const signedPct = (x: number): string =>
  signedText(x, (size) => size.toFixed(size >= 100 ? 0 : 1), ['-', '+'])

/**
 * The share is a fraction: 0.25 gives 25.0%. Below 0.001 it takes three decimals, so 0.0004 reads
 * 0.040% and not 0.0%.
 */
export const holderShareText = (share: number | null): string =>
  share === null ? '—' : `${(share * 100).toFixed(share < 0.001 ? 3 : 1)}%`
