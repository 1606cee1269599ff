// Numbers are for showing and comparing. They hold about 16 digits, so what is sent comes from base units or typed text.

import { amountText } from './baseUnits.ts'

/** Base units as the nearest number of whole tokens. */
export function displayNumber(raw: bigint, decimals: number): number {
  return Number(amountText(raw, decimals))
}

/** The nearest base units of a number of whole tokens. Where the balance's own base units are known, use those. */
export function uiToBaseUnits(amount: number, decimals: number): bigint {
  if (!Number.isFinite(amount) || amount < 0) throw new RangeError('Balance is not a usable number.')
  return scale(amount, decimals, 'nearest')
}

/** A number of whole tokens as a plain decimal text. After `places` decimals it is cut, never rounded. */
export function plainAmountText(amount: number, places: number): string {
  return Number.isFinite(amount) && amount > 0 ? amountText(scale(amount, places, 'down'), places) : '0'
}

/** `digits` × 10^`exponent`: the shortest decimal that reads as this number, so that 0.1 is one tenth. */
export function decimalOf(amount: number): { digits: bigint; exponent: number } {
  const [mantissa = '0', power] = amount.toExponential().split('e')
  const [whole = '', fraction = ''] = mantissa.split('.')
  return { digits: BigInt(whole + fraction), exponent: Number(power) - fraction.length }
}

function scale(amount: number, decimals: number, rounding: 'nearest' | 'down'): bigint {
  const { digits, exponent } = decimalOf(amount)
  const shift = exponent + decimals
  if (shift >= 0) return digits * 10n ** BigInt(shift)
  const unit = 10n ** BigInt(-shift)
  return (rounding === 'nearest' ? digits + unit / 2n : digits) / unit
}
