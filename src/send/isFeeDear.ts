import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'

import type { Transfer } from './adapters/transferAdapter.ts'

/** Nobody is robbed with less, and next to cents every fee looks large. */
const LEAST_USD = 1

/** A node names the fee, and one that lies could name all that somebody has: beyond half of the payment it is said aloud. */
export function isFeeDear(
  { chain, token, raw, feeRaw, usd }: Pick<Transfer, 'chain' | 'token' | 'raw' | 'feeRaw' | 'usd'>,
  portfolio: Pick<Portfolio, 'rows' | 'settlementUsd'> | undefined,
): boolean {
  const { gasToken, id: chainId } = chain
  const price = usdPriceOf(portfolio, { ...gasToken, chainId, address: 'native' })
  const feeUsd = usdValueOf(feeRaw, gasToken.decimals, price)
  if (feeUsd !== null && feeUsd < LEAST_USD) return false
  if (token.address === 'native') return feeRaw * 2n > raw
  return feeUsd !== null && usd !== null && feeUsd * 2 > usd
}
