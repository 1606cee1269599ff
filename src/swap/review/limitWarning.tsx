import type { ReactNode } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'
import { formatUsdPrice } from '#lib/format/usd.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { missedLimit } from '#swap/core/priceLimit.ts'
import type { QuoteReview } from '#swap/core/reviewQuote.ts'

import { limitT } from './limitTexts.ts'

interface Sides {
  readonly pay: PortfolioToken
  /** Whole tokens. */
  readonly paid: number
  readonly out: PortfolioToken
  readonly got: number
}

export function limitWarning(
  { pay, paid, out, got }: Sides,
  { payUsd, outUsd }: Pick<QuoteReview, 'payUsd' | 'outUsd'>,
): ReactNode {
  const assetOf = ({ chainId, address: token }: PortfolioToken) => ({ chainId, token })
  const missed = missedLimit(
    { asset: assetOf(pay), amount: paid, usd: payUsd },
    { asset: assetOf(out), amount: got, usd: outUsd },
  )
  if (!missed) return undefined
  const kind = missed.isSale ? 'missed.sell' : 'missed.buy'
  const { symbol } = missed.isSale ? pay : out
  return (
    <WarningBox tone="bad" title={limitT(kind, { limit: formatUsdPrice(missed.usd), symbol })}>
      {limitT(`${kind}.now`, { price: formatUsdPrice(missed.price) })}
    </WarningBox>
  )
}
