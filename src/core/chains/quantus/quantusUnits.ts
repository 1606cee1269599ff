import { amountText } from '#lib/amounts/baseUnits.ts'

export const QUANTUS_DECIMALS = 12
/** One QTC. */
export const QUANTUS_PLANCK = 10n ** 12n
/** An account that falls below this many planck is deleted, with what it held. */
export const QUANTUS_EXISTENTIAL_DEPOSIT = QUANTUS_PLANCK / 1000n

export const planckToQtc = (planck: bigint): string => amountText(planck, QUANTUS_DECIMALS)
