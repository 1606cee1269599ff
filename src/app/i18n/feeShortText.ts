import { formatAmount } from '#lib/format/amount.ts'
import { englishNumber } from '#lib/format/englishNumber.ts'

import { errorT } from './errorDictionary.ts'

/** The fee can't be paid. Names the coin that pays fees where it is known. */
export function feeShortText(gas: string | undefined): string {
  return gas ? errorT('feeShort', { gas }) : errorT('feeShortAny')
}

/** What is missing for the fee, from two numbers as they stood in a message. */
export function shortfallText(need: string, have: string, gas: string): string {
  const missing = parseNumberText(need) - parseNumberText(have)
  return missing > 0 ? errorT('needMore', { amount: formatAmountShort(missing), gas }) : feeShortText(gas)
}

export function parseNumberText(text: string): number {
  return Number(text.replaceAll(',', ''))
}

/** From 1 up with at most four decimals, below with two significant digits. */
export function formatAmountShort(amount: number): string {
  return amount >= 1 ? formatAmount(amount) : englishNumber(amount, { maximumSignificantDigits: 2 })
}
