import { amountText, parseAmount } from './baseUnits.ts'
import { decimalOf, displayNumber } from './displayNumber.ts'

/** The dollars that an amount is worth. Null while no price is known: that is not zero. */
export function usdValueOf(raw: bigint, decimals: number, price: number | null | undefined): number | null {
  return isPrice(price) ? displayNumber(raw, decimals) * price : null
}

/** The amount of a token, as text, that typed dollars buy at `price`. Null when they buy none. */
export function amountForUsd(
  dollars: string,
  price: number | null | undefined,
  decimals: number,
): string | null {
  const places = dollars.length
  const typed = parseAmount(dollars, places)
  if (typeof typed !== 'bigint' || !isPrice(price)) return null
  const { digits, exponent } = decimalOf(price)
  const power = decimals - places - exponent
  const raw = power >= 0 ? (typed * 10n ** BigInt(power)) / digits : typed / (digits * 10n ** BigInt(-power))
  return raw > 0n ? amountText(raw, decimals) : null
}

export function isPrice(price: unknown): price is number {
  return typeof price === 'number' && Number.isFinite(price) && price > 0
}
