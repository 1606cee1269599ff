import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { curveOfferValues } from '#swap/curve/curveOfferValues.ts'
import { chainLabel, paySum } from '#swap/review/quotedTrade.ts'
import type { useRouteTrade } from '#swap/review/useRouteTrade.tsx'

import type { CurveSale, RoutedSale } from './planSale.ts'
import { sellT as t } from './texts.ts'

const bold = (words: string) => <b>{words}</b>

export const emphasised = (text: string) => renderRichText(text, { w: bold, b: bold })

export function routedReview(sale: RoutedSale, { review }: ReturnType<typeof useRouteTrade>): ReviewPage {
  const { pay, out, home } = sale
  const sum = paySum(sale.amountRaw, pay)
  const chain = chainLabel(pay.chainId)
  const fallback = { homeSymbol: home.symbol, homeName: home.name, settleSymbol: out.symbol, chain }
  return {
    ...review(sale, {
      label: t('sell.review.get'),
      warnings: sale.fellBack && <WarningBox>{emphasised(t('sell.fallback', fallback))}</WarningBox>,
      facts: {
        [t('sell.review.selling')]: t('sell.review.sellValue', { sum, chain }),
        [t('sell.review.settlingOn')]: chainLabel(out.chainId),
      },
    }),
    title: t('sell.review.title'),
    button: t('sell.confirm', { sum }),
    doing: t('sell.doing'),
  }
}

export function curveReview({ pay, amountRaw, home, venue }: CurveSale): ReviewPage {
  const values = { ...curveOfferValues(venue), home: home.symbol, sum: paySum(amountRaw, pay) }
  return {
    title: t('sell.curve.title', pay),
    lead: {
      label: t('sell.review.selling'),
      mark: <TokenMark {...pay} />,
      amount: formatAmount(displayNumber(amountRaw, pay.decimals), 6),
      symbol: pay.symbol,
      note: chainLabel(pay.chainId),
    },
    text: emphasised(
      t(pay.chainId === home.chainId ? 'sell.curve.bodyHome' : 'sell.curve.bodyOther', values),
    ),
    facts: {},
    button: t('sell.curve.btn', values),
    doing: t('sell.curve.selling', values),
  }
}
