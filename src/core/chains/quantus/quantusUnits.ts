import { amountText } from '#lib/amounts/baseUnits.ts'

export const QUANTUS_DECIMALS = 12
/** An account that falls below this many planck is deleted, with what it held. */
export const QUANTUS_EXISTENTIAL_DEPOSIT = 10n ** 9n

export const planckToQtc = (planck: bigint): string => amountText(planck, QUANTUS_DECIMALS)
