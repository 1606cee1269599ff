import type { PaidOut } from '#chains/payments.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { quoteOutUi } from '#swap/core/rankQuotes.ts'
import type { RouteQuote } from '#swap/core/route.ts'

import type { PqPayment } from './usePaymentPages.tsx'

/** A payment of a post-quantum account, as the list of payments has it. */
export const paymentOut = ({ token, to, raw }: PqPayment): PaidOut => ({
  to,
  coin: token,
  amount: displayNumber(raw, token.decimals),
})

interface Swap {
  readonly request: { readonly amountRaw: bigint }
  readonly quote: RouteQuote
  readonly from: PortfolioToken
  readonly to: PortfolioToken
}

/** The same of a swap inside the account. */
export const swapOut = ({ request, quote, from, to }: Swap): PaidOut => ({
  to: '',
  coin: from,
  amount: displayNumber(request.amountRaw, from.decimals),
  use: 'swap',
  gets: { network: to.chainId, symbol: to.symbol, amount: quoteOutUi(quote) },
})
