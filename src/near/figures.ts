import { NEAR_DECIMALS } from '#core/chains/near/nearCosts.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'

export const figure = (raw: bigint, decimals: number, places: number): string =>
  formatAmount(displayNumber(raw, decimals), places)

/** "12.5 USDC" */
export const tokenFigure = (
  raw: bigint,
  token: { decimals: number; symbol: string },
  places: number,
): string => `${figure(raw, token.decimals, places)} ${token.symbol}`

/** Yocto as NEAR or stNEAR, without the symbol. */
export const nearFigure = (yocto: bigint, places = 4): string => figure(yocto, NEAR_DECIMALS, places)
