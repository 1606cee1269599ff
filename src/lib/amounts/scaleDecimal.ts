import { UserError } from '#lib/UserError.ts'

import { amountText } from './baseUnits.ts'
import { decimalOf } from './displayNumber.ts'

/**
 * A typed price or size in a venue's integer units, without floating multiplication: 0.29 × 100 is 29. Digits beyond
 * `decimals` are dropped ("floor") or round up ("ceil"), where `parseAmount` would refuse them.
 */
export function scaleDecimal(
  value: string | number,
  decimals: number,
  mode: 'floor' | 'ceil' = 'floor',
): bigint {
  const text = typeof value === 'number' ? numToPlain(value) : value.trim()
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(text) ?? []
  if (whole + fraction === '') throw new UserError('Enter a plain number.')
  const units = BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0'))
  return mode === 'ceil' && /[1-9]/.test(fraction.slice(decimals)) ? units + 1n : units
}

/** The shortest decimal text that reads as this number, without an exponent. */
export function numToPlain(value: number): string {
  if (!Number.isFinite(value)) return String(value)
  const { digits, exponent } = decimalOf(value)
  return exponent >= 0 ? String(digits * 10n ** BigInt(exponent)) : amountText(digits, -exponent)
}
