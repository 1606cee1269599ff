import type { ReactNode } from 'react'

import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import type { PqFee } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'
import { feeOf } from '#send/rules/feeOf.ts'
import { useSendT } from '#send/texts.ts'

import { leadOf } from './leadOf.tsx'
import type { PqHolder } from './PqTokenField.tsx'
import { sumOf } from './sums.ts'
import { UnknownCoin } from './UnknownCoin.tsx'
import { usePartyOf } from './usePartyOf.ts'

export interface PqPayment {
  readonly token: PortfolioToken
  readonly to: string
  readonly raw: bigint
  readonly fee?: PqFee
}

/** What the review of a payment says in every account, and the title once it has arrived. */
export function usePaymentPages(view: PqHolder, portfolio: Portfolio | undefined, understood: boolean) {
  const t = usePqT()
  const sendT = useSendT()
  const { party, shortName } = usePartyOf(view)
  const feeOfPayment = ({ token, raw, fee }: Required<Omit<PqPayment, 'to'>>) => {
    const usd = usdValueOf(raw, token.decimals, usdPriceOf(portfolio, token))
    return feeOf({ chain: view.chain, token, raw, feeRaw: fee.about, usd }, portfolio)
  }
  return {
    reviewOf: ({ token, to, raw, fee }: PqPayment, notes: ReactNode): Omit<ReviewPage, 'facts'> => ({
      title: sendT('review.title'),
      lead: leadOf(raw, token, portfolio, view.chain.name),
      party: party(to, token.address, fee && feeOfPayment({ token, raw, fee })),
      children: (
        <>
          <UnknownCoin coin={token} />
          {notes}
        </>
      ),
      missing: understood ? undefined : t('missingUnderstand'),
      button: t('send.button', { sum: sumOf(raw, token) }),
      doing: t('signing'),
    }),
    arrived: ({ token, to, raw }: PqPayment) => t('send.done', { sum: sumOf(raw, token), to: shortName(to) }),
  }
}
