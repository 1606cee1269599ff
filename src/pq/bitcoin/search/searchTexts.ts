export interface SplitDuration {
  n: string
  unit: 'sec' | 'min' | 'hr' | 'day'
}

/** Nothing for a time that isn't known. */
export function splitDuration(seconds: number): SplitDuration | undefined {
  if (!Number.isFinite(seconds) || seconds < 0) return undefined
  if (seconds < 90) return { n: String(Math.max(1, Math.round(seconds))), unit: 'sec' }
  if (seconds < 5400) return { n: shortNumber(seconds / 60), unit: 'min' }
  if (seconds < 36 * 3600) return { n: shortNumber(seconds / 3600), unit: 'hr' }
  return { n: shortNumber(seconds / 86_400), unit: 'day' }
}

export function tryRateText(rate: number): string {
  if (!(rate > 0)) return '0'
  if (rate >= 1e9) return `${(rate / 1e9).toFixed(rate >= 1e10 ? 0 : 1)} G`
  if (rate >= 1e6) return `${(rate / 1e6).toFixed(rate >= 1e8 ? 0 : 1)} M`
  return rate >= 1e3 ? `${Math.round(rate / 1e3)} k` : String(Math.round(rate))
}

/** Much slower than this device was measured: browsers slow a page down that isn't looked at. */
export function isThrottled(rate: number, expectedRate: number): boolean {
  return expectedRate > 0 && rate > 0 && rate < 0.4 * expectedRate
}

function shortNumber(value: number): string {
  return value < 10 ? String(Number(value.toFixed(1))) : String(Math.round(value))
}
