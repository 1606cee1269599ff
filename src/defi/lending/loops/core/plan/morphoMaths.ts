// Morpho Blue's own arithmetic, with its rounding.

import { encodeAbiParameters, type Hex, keccak256, parseAbiParameters } from 'viem'

import { MARKET_PARAMS, type MarketParams } from '#defi/lending/loops/core/calls/routerCalls.ts'

const WAD = 10n ** 18n
const VIRTUAL_SHARES = 1_000_000n

export const morphoMarketId = (params: MarketParams): Hex =>
  keccak256(encodeAbiParameters(parseAbiParameters(['MarketParams market', MARKET_PARAMS]), [params]))

export interface MorphoLoan {
  readonly borrowShares: bigint
  readonly totalBorrowAssets: bigint
  readonly totalBorrowShares: bigint
  readonly ratePerSecond: bigint
}

export function morphoDebtNow(loan: MorphoLoan, elapsedSec: bigint): bigint {
  const first = elapsedSec > 0n ? loan.ratePerSecond * elapsedSec : 0n
  const second = (first * first) / (2n * WAD)
  const factor = first + second + (second * first) / (3n * WAD)
  const assets = loan.totalBorrowAssets + (loan.totalBorrowAssets * factor) / WAD + 1n
  const shares = loan.totalBorrowShares + VIRTUAL_SHARES
  return (loan.borrowShares * assets + shares - 1n) / shares
}

export function morphoHealth(
  collateral: bigint,
  debt: bigint,
  price: bigint,
  lltv: bigint,
): bigint | undefined {
  if (debt === 0n) return undefined
  const mostDebt = (((collateral * price) / 10n ** 36n) * lltv) / WAD
  return (mostDebt * WAD) / debt
}
