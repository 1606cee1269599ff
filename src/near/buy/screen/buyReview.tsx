import { aboutTime } from '#app/i18n/ageText.ts'
import { commonT } from '#app/i18n/common.ts'
import { Check } from '#app/ui/Check.tsx'
import type { FactList } from '#app/ui/Facts.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { NEAR_DECIMALS } from '#core/chains/near/nearCosts.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { valueFacts } from '#intents/screens/quoteFacts.tsx'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { roundTripText } from '#near/buy/core/buyMath.ts'
import { figure, nearFigure, tokenFigure } from '#near/figures.ts'
import { contractOf } from '#near/swap/core/nearSwapTokens.ts'
import { fmtPips } from '#near/swap/core/pips.ts'
import type { ExitValue } from '#near/swap/engine/quoteNearSwap.ts'
import { nearT } from '#near/texts.ts'
import { costFacts, routeLabel } from '#near/tradeForm.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { useHomePrices } from '#send/rules/useHomePrices.ts'
import { valueGap } from '#swap/core/reviewQuote.ts'
import { IntentWarning } from '#swap/review/IntentWarning.tsx'
import { valueWarning } from '#swap/review/quoteSummary.tsx'

import type { BuyPlan, DirectBuyPlan, IntentsBuyPlan } from './planBuy.ts'
import { buyT as t } from './texts.ts'

interface ReviewContext extends ReturnType<typeof useHomePrices> {
  readonly taxPips: number
  readonly isAgreed: boolean
  readonly onAgree: (isAgreed: boolean) => void
}

export function buyReview(plan: BuyPlan, context: ReviewContext): ReviewPage {
  const { exit } = plan
  const [token, outRaw] =
    plan.kind === 'direct'
      ? [plan.to, plan.quote?.outRaw ?? plan.amountRaw]
      : [plan.target, plan.token.route.amountOut]
  const { symbol } = token
  const page = plan.kind === 'direct' ? directReview(plan, context) : intentsReview(plan, context)
  return {
    ...page,
    title: t('buy.review'),
    lead: {
      label: commonT('common.getAbout'),
      mark: <TokenMark symbol="?" />,
      amount: figure(outRaw, token.decimals, 4),
      symbol,
    },
    children: (
      <>
        {page.children}
        {exit ? (
          exit.scaled && (
            <Notice tone="wait" icon="warn">
              {t('exit.thin')}
            </Notice>
          )
        ) : (
          <WarningBox tone="bad">{t('exit.none')}</WarningBox>
        )}
      </>
    ),
    missing: exit ? page.missing : t('exit.noneShort'),
    button: t('buy.confirm', { symbol }),
    doing: nearT('building'),
  }
}

type Details = Pick<ReviewPage, 'children' | 'facts' | 'after' | 'missing'>

function directReview(plan: DirectBuyPlan, { taxPips, priceOf }: ReviewContext): Details {
  const { from, to, amountRaw, quote, exit } = plan
  const paysNear = contractOf(from.id) === WRAP_NEAR
  // NEAR is compared with NEAR, which needs no price.
  const [pay, near] = paysNear
    ? [1, 1]
    : [priceOf('near', { symbol: from.symbol, token: from.id }), priceOf('near', { symbol: 'NEAR' })]
  return {
    children: exitWarning(exit, usdValueOf(amountRaw, from.decimals, pay), near),
    facts: {
      [nearT('paying')]: tokenFigure(amountRaw, from, 8),
      [commonT('common.getLeast')]: tokenFigure(quote?.minRaw ?? amountRaw, to, 4),
      ...taxFact(taxPips),
      [nearT('via')]: quote && routeLabel(quote),
      ...costFacts(quote, plan),
      ...exitValueFacts(plan.exit, paysNear ? amountRaw : undefined),
    },
    after: <p className="z-note">{t(taxPips > 0 ? 'buy.limitReturnsTax' : 'buy.limitReturns', from)}</p>,
  }
}

function intentsReview(
  plan: IntentsBuyPlan,
  { taxPips, isAgreed, onAgree, priceOf, coinPriceOf }: ReviewContext,
): Details {
  const { target, intents, reserveYocto, token, trade } = plan
  const { chainId, symbol, contract } = trade.origin
  const prices = {
    pay: priceOf(chainId, { symbol, token: contract ?? undefined }),
    out: priceOf('near', { symbol: 'NEAR' }),
    coin: coinPriceOf(chainId),
  }
  const { symbol: paySymbol, chainName: chain } = plan.source.token
  const time = intents.timeEstimateSec === null ? '' : ` · ${aboutTime(intents.timeEstimateSec)}`
  const ack = t('buy.ack', { paySymbol, symbol: target.symbol })
  return {
    children: (
      <>
        <IntentWarning sides={trade} quote={intents} prices={prices} />
        {exitWarning(plan.exit, displayNumber(plan.buyNear, NEAR_DECIMALS), 1)}
      </>
    ),
    facts: {
      [nearT('paying')]: t('buy.payingOn', {
        amount: tokenFigure(plan.amountRaw, plan.source.token, 8),
        chain,
      }),
      [t('buy.intentsDelivers')]: `≈ ${nearFigure(intents.amountOut)} NEAR${time}`,
      ...valueFacts(intents, prices.coin),
      [t('buy.keptForFees')]: reserveYocto > 0n && `${nearFigure(reserveYocto)} NEAR`,
      [t('buy.atWorstToday')]: tokenFigure(token.route.minAmountOut, target, 4),
      ...taxFact(taxPips),
      [nearT('via')]: t('buy.viaIntentsRoute', token),
      ...costFacts(undefined, plan, `${commonT('common.networkFee')} · NEAR`),
      ...exitValueFacts(plan.exit, plan.buyNear),
    },
    after: (
      <Check checked={isAgreed} onChange={onAgree}>
        {ack}
      </Check>
    ),
    missing: isAgreed ? undefined : commonT('common.tick'),
  }
}

const taxFact = (taxPips: number): FactList => ({
  [t('jh.tokenTax')]: taxPips > 0 && t('jh.taxTaken', { pct: fmtPips(taxPips) }),
})

/**
 * A token that fetches much less at once has a thin market, or takes its share. Each way loses about as much, and only one is
 * the buy. Both in one unit.
 */
function exitWarning(exit: ExitValue | undefined, paid: number | null, near: number | null) {
  const back = exit ? usdValueOf(exit.back, NEAR_DECIMALS, near) : null
  return valueWarning(valueGap(1, paid && back !== null ? Math.sqrt(back / paid) : null))
}

/** What selling the token straight back would fetch. */
function exitValueFacts(exit: ExitValue | undefined, paidYocto: bigint | undefined): FactList {
  if (!exit) return {}
  return {
    [t(exit.scaled ? 'exit.valueToday' : 'exit.sellBack')]: `≈ ${nearFigure(exit.back)} NEAR`,
    [t('exit.roundTrip')]: !exit.scaled && paidYocto !== undefined && roundTripText(exit.back, paidYocto),
  }
}
