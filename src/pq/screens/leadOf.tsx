import type { AmountLeadProps } from '#app/ui/AmountLead.tsx'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatFineAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { Portfolio, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { pqT as t } from '#pq/texts.ts'

/** An amount at the head of a page, with its worth, or with `unpriced` where nobody knows that. */
export function leadOf(
  raw: bigint,
  token: PortfolioToken,
  portfolio: Portfolio | undefined,
  unpriced?: string,
): AmountLeadProps {
  const usd = usdValueOf(raw, token.decimals, usdPriceOf(portfolio, token))
  return {
    mark: <TokenMark {...token} />,
    amount: formatFineAmount(displayNumber(raw, token.decimals)),
    symbol: token.symbol,
    note: usd === null ? unpriced : t('worth', { usd: formatUsd(usd) }),
  }
}
