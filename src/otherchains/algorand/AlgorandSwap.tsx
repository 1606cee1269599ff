/*
 * Swaps one Algorand asset for another in three steps: fields, review and execution. The form hook
 * holds the pair, the amount and the slippage and produces a plan with its quote; ChainSwapSheet
 * leads through the steps and calls back here for the review and the act. The review compares what
 * is paid with what is received and asks for a tick if the coin carries a risk. After a swap the
 * Algorand data is refreshed.
 */
import { useState } from 'react'

import { commonT, useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { AmountField } from '#app/ui/AmountField.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PayReceive } from '#app/ui/PayReceive.tsx'
import { SlippageChoice } from '#app/ui/SlippageChoice.tsx'
import { ALGO } from '#chains/algorand/algorandAccount.ts'
import { ALGORAND_KNOWN_ASSETS } from '#chains/algorand/algorandAssets.ts'
import { FEE_BPS } from '#core/chains/fees.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { formatPercent } from '#lib/format/percent.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { ChainSwapSheet } from '#otherchains/parts/ChainSwapSheet.tsx'
import { figureOf, sumOf } from '#otherchains/parts/sumOf.ts'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { UnknownCoin } from '#portfolio/picker/UnknownCoin.tsx'
import { useValueGap } from '#send/rules/useValueGap.ts'
import { valueWarning } from '#swap/review/quoteSummary.tsx'

import { AlgoMark } from './AlgoMark.tsx'
import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useRefreshAlgorand } from './algorandQueries.ts'
import { AlgorandTokenPicker } from './AlgorandTokenPicker.tsx'
import { RiskBox } from './RiskBox.tsx'
import { algoAddress, type AlgoToken } from './algoToken.ts'
import { executeAlgorandSwap } from './swap/executeAlgorandSwap.ts'
import { QUOTE_LIFE_MS } from './swap/quoteAlgorandSwap.ts'
import { useAlgorandT } from './texts.ts'
import { type AlgorandSwapForm, type AlgorandSwapPlan, useAlgorandSwapForm } from './useAlgorandSwapForm.ts'

interface AlgorandSwapProps extends AlgorandOwner {
  /**
   * Asset ids, with 0n for ALGO. They only set the pair at the start, and the form can change or
   * flip it.
   */
  initialFrom: bigint
  initialTo: bigint
  onClose: () => void
}

export function AlgorandSwap({ initialFrom, initialTo, onClose, ...owner }: AlgorandSwapProps) {
  const t = useAlgorandT()
  const parts = useChainPartsT()
  const common = useCommonT()
  const refresh = useRefreshAlgorand()
  const valueGap = useValueGap(owner.account)
  const form = useAlgorandSwapForm(owner, { from: initialFrom, to: initialTo })
  // The tick belongs to one quote: a fresh one asks again.
  const [accepted, setAccepted] = useState<AlgorandSwapPlan>()
  // Said in place of the quote button's usual reason while the form's data is unknown: the error
  // if there is one, otherwise that it is loading.
  const unknown = form.error ? humanizeError(form.error) : common('common.loading')

  // Describes one side of the swap for the value comparison. ALGO has no asset id to pass on and
  // counts as built in, as do the known assets; any other coin is marked as not built in.
  const sideOf = ({ id, symbol, decimals }: AlgoToken, raw: bigint) => ({
    symbol,
    token: id === 0n ? undefined : String(id),
    amount: displayNumber(raw, decimals),
    isBuiltIn: id === 0n || ALGORAND_KNOWN_ASSETS.has(id),
  })
  // Builds the review of one plan. It uses the tokens and the quote held in the plan, not those in
  // the form, so the text describes exactly what will be executed.
  const review = (plan: AlgorandSwapPlan) => {
    const { quote, from, to, risk, outPrice } = plan
    const got = sideOf(to, quote.outRaw)
    // Compares both sides with the received coin valued at the given price. It is called with the
    // wallet's own price first, and perhaps again with the router's.
    const worth = (price: number | null) =>
      valueGap('algorand', sideOf(from, quote.inputRaw), { ...got, price })
    // If this gives no dollar value, the router's total is divided by the amount to get a price
    // per coin: 2 dollars for 50 coins makes 0.04. That second result feeds the warning only; the
    // note beside the amount uses this first one, so the router's claim is never shown as the
    // coin's worth.
    const told = worth(outPrice)
    // What the router says of its own quote may only warn.
    const value = told.outUsd === null && quote.usdOut ? worth(quote.usdOut / got.amount) : told
    // Stores the plan object itself, not a yes. A new quote is another object, so the comparison
    // fails and the tick is gone without any reset.
    const onChange = (checked: boolean) => setAccepted(checked ? plan : undefined)
    // While a risky plan is not ticked, "missing" carries the reason it can't go on. Price impact
    // and route are false when the quote has none.
    return {
      lead: {
        label: commonT('common.getAbout'),
        mark: <AlgoMark token={to} />,
        amount: figureOf(quote.outRaw, to),
        symbol: to.symbol,
        note: told.outUsd === null ? undefined : formatUsd(told.outUsd),
      },
      children: (
        <>
          {valueWarning(value)}
          <UnknownCoin coin={{ chainId: 'algorand', address: algoAddress(to), symbol: to.symbol }} />
          {risk && (
            <RiskBox risk={risk} agree={{ text: t('risk.ack'), checked: accepted === plan, onChange }} />
          )}
        </>
      ),
      facts: {
        [parts('swap.pay')]: sumOf(quote.inputRaw, from),
        [parts('swap.min', { pct: quote.slippagePct })]: sumOf(quote.minOutRaw, to),
        [parts('swap.fee')]: sumOf(quote.fee.feeMicroAlgo, ALGO),
        [t('sw.impact')]: quote.priceImpactPct !== null && formatPercent(quote.priceImpactPct),
        [parts('swap.route')]: quote.venues.length > 0 && quote.venues.join(' · '),
      },
      after: quote.needAssetOptIn && <Notice icon="info">{t('sw.optInCost', { symbol: to.symbol })}</Notice>,
      missing: risk && accepted !== plan ? t('risk.missing') : undefined,
    }
  }
  // A quote is good for a fixed time from its creation, not from when the review opened, so time
  // spent waiting counts. Starting again clears the amount but keeps the pair and the slippage.
  return (
    <ChainSwapSheet<AlgorandSwapPlan>
      panel
      network="algorand"
      accountId={owner.account.id}
      form={{
        title: t('sw.title'),
        missing: !form.isKnown ? unknown : form.amount ? undefined : commonT('common.enterAmount'),
        children: <SwapFields form={form} />,
      }}
      plan={form.plan}
      goodUntilMs={({ quote }) => quote.createdAt + QUOTE_LIFE_MS}
      sides={({ quote, from, to }) => ({ sum: sumOf(quote.inputRaw, from), to: to.symbol })}
      gives={({ quote, from }) => ({
        coin: { address: String(from.id), symbol: from.symbol },
        amount: displayNumber(quote.inputRaw, from.decimals),
      })}
      gets={({ to }) => to}
      review={review}
      act={({ quote }, onProgress) => executeAlgorandSwap(quote, { onProgress })}
      onDone={refresh}
      onAgain={() => form.setAmount('')}
      onClose={onClose}
    />
  )
}

/**
 * The entry step. Its risk box has no tick, because consent is asked for in the review, where it
 * can be tied to one quote.
 */
function SwapFields({ form }: { form: AlgorandSwapForm }) {
  const t = useAlgorandT()
  const parts = useChainPartsT()
  // The held sum is undefined while unknown and then shows as a dash, not as 0. Max is offered
  // only for a sum above zero, and it fills in maxRaw, not the held sum.
  const { from, to, held, heldRaw, maxRaw } = form
  return (
    <>
      <PayReceive
        pay={
          <AmountField
            label={parts('swap.pay')}
            value={form.amount}
            onChange={form.setAmount}
            coin={
              <AlgorandTokenPicker label={t('sw.from')} value={from} held={held} onPick={form.pickFrom} />
            }
            balance={heldRaw === undefined ? '—' : figureOf(heldRaw, from)}
            onMax={maxRaw ? () => form.setAmount(amountText(maxRaw, from.decimals)) : undefined}
          />
        }
        receive={
          <div className="z-field">
            <p className="z-label" aria-hidden="true">
              {t('sw.to')}
            </p>
            <AlgorandTokenPicker label={t('sw.to')} value={to} held={held} onPick={form.pickTo} />
          </div>
        }
        onFlip={form.reverse}
      />
      {form.risk && <RiskBox risk={form.risk} />}
      {form.needsOptIn && <Notice icon="info">{t('sw.optInCost', { symbol: to.symbol })}</Notice>}
      <SlippageChoice bps={form.slippageBps} onChange={form.setSlippageBps} />
      <p className="z-note">{t('sw.via', { pct: FEE_BPS / 100 })}</p>
    </>
  )
}
