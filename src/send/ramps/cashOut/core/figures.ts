import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import { attempt } from '#lib/attempt.ts'

export const USDC_DECIMALS = 6

const HOUR_S = 3600
const DAY_S = 24 * HOUR_S
const FEW_FILLS = 10

/** Nothing for zero, and for what isn't an exact amount. */
export function parseUsdc(text: string): bigint | undefined {
  const units = parseAmount(text.trim().replaceAll(',', '.'), USDC_DECIMALS)
  return typeof units === 'bigint' && units > 0n ? units : undefined
}

/** Cut, never rounded up: it also says how much there is to sell. */
export function usdcText(units: bigint): string {
  const text = amountText(units, USDC_DECIMALS, units < 1_000_000n ? 6 : 2)
  return Number(text).toLocaleString('en-US', { maximumFractionDigits: 6 })
}

export const formatFiat = (value: number, code: string): string =>
  attempt(() => value.toLocaleString('en-US', { style: 'currency', currency: code })) ??
  `${value.toFixed(2)} ${code}`

export function corridorSpeed(stats?: { fills: number; medianFillSeconds?: number }): {
  text: string
  slow: boolean
} {
  if (!stats?.fills)
    return { text: 'No recent fills on this corridor — it may take a long time to find a buyer.', slow: true }
  const { fills, medianFillSeconds: median } = stats
  const speed = median === undefined ? 'Buyers active' : `Usually a buyer in about ${duration(median)}`
  return {
    text: `${speed} · ${fills} ${fills === 1 ? 'fill' : 'fills'} in the last 30 days`,
    slow: fills < FEW_FILLS || (median ?? 0) > 2 * DAY_S,
  }
}

function duration(seconds: number): string {
  if (seconds < HOUR_S) return `${Math.max(1, Math.round(seconds / 60))} min`
  return seconds < 2 * DAY_S ? `${Math.round(seconds / HOUR_S)} h` : `${Math.round(seconds / DAY_S)} days`
}
