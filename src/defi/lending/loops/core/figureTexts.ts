import { signedText } from '#lib/format/signedText.ts'

const withSign = (x: number, textOf: (size: number) => string) => signedText(x, textOf, ['−', ''])

export const pctText = (x: number, decimals = 1): string =>
  Number.isFinite(x) ? withSign(x, (size) => `${(size * 100).toFixed(decimals)}%`) : '∞'

export const signedPctText = (x: number, decimals = 1): string =>
  signedText(x, (size) => pctText(size, decimals))

export const plainText = (x: number, maximumFractionDigits = 2): string =>
  withSign(x, (size) => size.toLocaleString('en-US', { maximumFractionDigits }))

export const compactText = (x: number, decimals = 2): string =>
  Number.isFinite(x) ? withSign(x, (size) => compactSize(size, decimals)) : '∞'

function compactSize(size: number, decimals: number): string {
  if (size >= 1e9) return `${(size / 1e9).toFixed(2)}B`
  if (size >= 1e6) return `${(size / 1e6).toFixed(2)}M`
  if (size >= 1e4) return `${(size / 1e3).toFixed(1)}k`
  return plainText(size, size < 1 ? 4 : decimals)
}

export const usdText = (x: number): string =>
  Number.isFinite(x) ? withSign(x, (size) => `$${compactSize(size, 2)}`) : '—'

export function daysText(days: number): string {
  if (!Number.isFinite(days)) return '∞'
  if (days < 1) return '<1'
  return days > 3650 ? '>10y' : String(Math.round(days))
}

export const factorText = (factor: number): string => (Number.isFinite(factor) ? factor.toFixed(2) : '∞')

/** Writes a health factor with 18 decimals; there is none without debt. */
export const healthText = (health: bigint | undefined): string =>
  factorText(health === undefined ? Infinity : Number(health) / 1e18)

export const monText = (wei: bigint, decimals = 2): string => plainText(Number(wei) / 1e18, decimals)

/** Cut, never rounded up: these are minimums. */
export function formatUnitsFixed(amount: bigint, decimals: number, digits = 2): string {
  const size = amount < 0n ? -amount : amount
  const unit = 10n ** BigInt(decimals)
  const fraction = String(size % unit)
    .padStart(decimals, '0')
    .padEnd(digits, '0')
    .slice(0, digits)
  return `${amount < 0n ? '−' : ''}${(size / unit).toLocaleString('en-US')}${fraction && `.${fraction}`}`
}
