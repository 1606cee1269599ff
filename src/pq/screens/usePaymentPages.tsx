import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import type { PqFee } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'
import { feeOf } from '#send/rules/feeOf.ts'
import { useSendT } from '#send/texts.ts'

import { leadOf } from './leadOf.tsx'
import { paymentOut } from './paidOut.ts'
import type { PqHolder } from './PqTokenField.tsx'
import { sumOf } from './sums.ts'
import { usePartyOf } from './usePartyOf.ts'
import { usePqNotes } from './usePqNotes.tsx'

export interface PqPayment {
  readonly token: PortfolioToken
  readonly to: string
  readonly raw: bigint
  readonly fee?: PqFee
}

/** What the review of a payment says in every account, and the title once it has arrived. */
export function usePaymentPages(
  view: PqHolder,
  portfolio: Portfolio | undefined,
  agreement: Parameters<typeof usePqNotes>[0],
) {
  const t = usePqT()
  const sendT = useSendT()
  const { look, party, shortName } = usePartyOf(view)
  const notesOn = usePqNotes(agreement)
  const { account, chain } = view
  const feeOfPayment = ({ token, raw, fee }: Required<Omit<PqPayment, 'to'>>) => {
    const usd = usdValueOf(raw, token.decimals, usdPriceOf(portfolio, token))
    return feeOf({ chain: view.chain, token, raw, feeRaw: fee.about, usd }, portfolio)
  }
  return {
    /** The main account may just have paid the same. */
    pays: (payment: PqPayment) => ({
      ...paymentOut(payment),
      network: chain.id,
      payer: chain.kind === 'evm' ? account.evmAddress : account.solanaAddress,
      isFromVault: true,
    }),
    look,
    reviewOf: ({ token, to, raw, fee }: PqPayment, isFeeHigh = false): Omit<ReviewPage, 'facts'> => ({
      title: sendT('review.title'),
      lead: leadOf(raw, token, portfolio, view.chain.name),
      party: party(
        to,
        token.address,
        fee && feeOfPayment({ token, raw, fee }),
        notesOn({ coin: token, isFeeHigh }),
      ),
      button: t('send.button', { sum: sumOf(raw, token) }),
      doing: t('signing'),
    }),
    arrived: ({ token, to, raw }: PqPayment) => t('send.done', { sum: sumOf(raw, token), to: shortName(to) }),
  }
}
