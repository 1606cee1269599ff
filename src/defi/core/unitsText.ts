import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'

/** Typed text as base units. Digits beyond the decimals are cut, and what is no amount is 0. */
export function parseUnitsText(text: string, decimals = 18): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(text.trim()) ?? []
  const raw = parseAmount(`0${whole}.${fraction.slice(0, decimals)}`, decimals)
  return typeof raw === 'bigint' ? raw : 0n
}

/** Cut after `shown` digits, never rounded: "1,234.5678". */
export function formatUnitsText(raw: bigint, decimals = 18, shown = 4): string {
  if (raw < 0n) return `-${formatUnitsText(-raw, decimals, shown)}`
  return amountText(raw, decimals, shown).replace(/^\d+/, (whole) => BigInt(whole).toLocaleString('en-US'))
}
