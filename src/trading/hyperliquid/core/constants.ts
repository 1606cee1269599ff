import { FEE_BPS, FEE_RECIPIENT_EVM, PERPS_FEE_BPS } from '#core/chains/fees.ts'
import { trimDecimalZeros } from '#trading/perps/core/perpMaths.ts'

/** The exchanges that are read and traded: the main one has no name. */
export const HL_DEXES = ['', 'xyz'] as const

export const USDC_DECIMALS = 6
/** USDC's index among the venue's spot tokens. */
export const HL_USDC_TOKEN = 0
export const HL_MAX_PX_DECIMALS = 6
export const MIN_NOTIONAL_USD = 10
export const WITHDRAW_FEE_USD = 1
/** The bridge keeps a smaller deposit without crediting it. */
export const MIN_DEPOSIT_USD = 5

export const HL_DEPOSIT_FEE_RATE = `${trimDecimalZeros((FEE_BPS / 100).toFixed(2))}%`
export const MIN_DEPOSIT_TOTAL_USD = Math.ceil((MIN_DEPOSIT_USD / (1 - FEE_BPS / 10_000)) * 100) / 100
export const HL_FEE_WALLET = FEE_RECIPIENT_EVM

export const HL_BUILDER = FEE_RECIPIENT_EVM.toLowerCase()
export const HL_BUILDER_FEE_TENTHS_BP = PERPS_FEE_BPS * 10
export const HL_BUILDER_MAX_FEE_RATE = `${trimDecimalZeros((PERPS_FEE_BPS / 100).toFixed(3))}%`

export const builderFeeUsd = (notional: number): number => (notional * PERPS_FEE_BPS) / 10_000

export const builderApproved = (maxTenthsBp: number): boolean => maxTenthsBp >= HL_BUILDER_FEE_TENTHS_BP
