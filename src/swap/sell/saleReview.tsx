import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { chainLabel } from '#chains/chainLabel.ts'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import { FEE_BPS, feeOf } from '#core/chains/fees.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { coinPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { MON, SOL } from '#swap/curve/curveCoins.ts'
import { curveGotFacts, curvePriceFacts } from '#swap/curve/curvePriceFacts.ts'
import { curveOfferValues } from '#swap/curve/curveOfferValues.ts'
import { reviewCurve } from '#swap/curve/reviewCurve.ts'
import { paySum } from '#swap/review/quotedTrade.ts'
import { limitWarning } from '#swap/review/limitWarning.tsx'
import { valueWarning } from '#swap/review/quoteSummary.tsx'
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

const afterFee = (raw: bigint) => raw - feeOf(raw)
const coinOf = ({ venue }: CurveSale) => (venue.kind === 'pumpfun' ? SOL : MON)

export const curveEnd = (result: unknown, sale: CurveSale) => curveGotFacts(result, coinOf(sale), afterFee)

export function curveReview(sale: CurveSale, portfolio: Portfolio | undefined): ReviewPage {
  const { pay, amountRaw, home, venue, networkFee, payPrice, outPrice, hitPrice } = sale
  const price = { expected: afterFee(sale.price.expected), least: afterFee(sale.price.least) }
  const coin = coinOf(sale)
  const out = { ...coin, address: 'native' }
  const review = reviewCurve({ pay, payRaw: amountRaw, out, price, payPrice, outPrice, hitPrice }, portfolio)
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
    children: (
      <>
        {limitWarning(
          {
            pay,
            paid: displayNumber(amountRaw, pay.decimals),
            out,
            got: displayNumber(price.expected, out.decimals),
          },
          review,
        )}
        {valueWarning(review)}
      </>
    ),
    facts: {
      ...curvePriceFacts(price, coin),
      [t('sell.curve.fee')]: t('sell.curve.feeIncluded', { pct: FEE_BPS / 100 }),
      ...(networkFee && networkFeeFact(networkFee, pay.chainId, coinPriceOf(pay.chainId, portfolio))),
    },
    button: t('sell.curve.btn', values),
    doing: t('sell.curve.selling', values),
  }
}
