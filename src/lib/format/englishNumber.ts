/** A figure that may not be known. It then reads "—", never "0". */
export type Figure = number | null | undefined

export const UNKNOWN = '—'

// Making a formatter costs fifty times as much as using one, and a list of holdings needs hundreds of texts.
const formatters = new Map<string, Intl.NumberFormat>()

/** Figures read 1,234.5 in every language of the app, and never -0. */
export function englishNumber(value: number, options: Intl.NumberFormatOptions): string {
  const key = JSON.stringify(options)
  let formatter = formatters.get(key)
  if (!formatter)
    formatters.set(key, (formatter = new Intl.NumberFormat('en-US', { signDisplay: 'negative', ...options })))
  return formatter.format(value)
}

export function isKnown(value: Figure): value is number {
  return typeof value === 'number' && Number.isFinite(value)
}
