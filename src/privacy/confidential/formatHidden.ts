import { amountText } from '#lib/amounts/baseUnits.ts'

const PLACES = 6

/** A private sum for people: cut after a millionth, never rounded. */
export function formatHidden(amount: bigint, decimals: number): string {
  const text = amountText(amount, decimals, PLACES)
  if (amount > 0n && text === '0') return '<0.000001'
  const [whole = '0', fraction] = text.split('.')
  return `${BigInt(whole).toLocaleString('en-US')}${fraction ? `.${fraction}` : ''}`
}
