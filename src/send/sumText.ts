import { amountText } from '#lib/amounts/baseUnits.ts'

/** An amount to the last digit, as what is confirmed has to be: 1,204.000001 USDC. */
export function sumText(raw: bigint, { decimals, symbol }: { decimals: number; symbol: string }): string {
  const [whole = '', fraction] = amountText(raw, decimals).split('.')
  const grouped = whole.replace(/\B(?=(?:\d{3})+$)/g, ',')
  return `${fraction ? `${grouped}.${fraction}` : grouped} ${symbol}`
}
