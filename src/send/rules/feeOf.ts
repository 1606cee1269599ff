import { feeBeside, type PaidFee } from '#core/chains/isFeeDear.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { coinPriceOf } from '#portfolio/core/usdPriceOf.ts'
import type { Transfer } from '#send/adapters/transferAdapter.ts'

/** Nothing where the fee's coin has no price. */
export function feeOf(
  { chain, token, raw, feeRaw, usd }: Pick<Transfer, 'chain' | 'token' | 'raw' | 'feeRaw' | 'usd'>,
  portfolio: Pick<Portfolio, 'rows' | 'settlementUsd'> | undefined,
): PaidFee | undefined {
  const { decimals } = chain.gasToken
  const fee = {
    amount: displayNumber(feeRaw, decimals),
    usd: usdValueOf(feeRaw, decimals, coinPriceOf(chain.id, portfolio)),
  }
  return feeBeside(fee, { amount: displayNumber(raw, token.decimals), usd }, token.address === 'native')
}
