import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'

export const QUANTUS_DECIMALS = 12
export const QUANTUS_PLANCK = 10n ** 12n
/** An account that falls below this many planck is deleted, with what it held. */
export const QUANTUS_EXISTENTIAL_DEPOSIT = 10n ** 9n

/** Throws for a text that is no amount, or finer than a planck. */
export function qtcToPlanck(text: string): bigint {
  const planck = parseAmount(text, QUANTUS_DECIMALS)
  if (typeof planck !== 'bigint') throw new RangeError('Not an amount of QTC')
  return planck
}

export const planckToQtc = (planck: bigint): string => amountText(planck, QUANTUS_DECIMALS)
