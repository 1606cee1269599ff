import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { AmountField } from '#app/ui/AmountField.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PayReceive } from '#app/ui/PayReceive.tsx'
import { SlippageChoice } from '#app/ui/SlippageChoice.tsx'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { isVerifiedToken } from '#portfolio/core/isVerifiedToken.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { executePqSwapPlan, PQ_SWAP_QUOTE_TTL_MS, planPqSwap, type PqSwapPlan } from '#pq/swap/planPqSwap.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { paySum, type QuotedTrade } from '#swap/review/quotedTrade.ts'
import { quoteSummary } from '#swap/review/quoteSummary.tsx'

import { PqReviewNotes } from './PqReviewNotes.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { PqTokenField } from './PqTokenField.tsx'
import { coinSum, sumOf } from './sums.ts'
import { usePqT } from './texts.ts'
import { useChosenToken } from './useChosenToken.ts'
import { usePqAmount } from './usePqAmount.ts'
import { usePqFlow } from './usePqFlow.ts'

interface Swap extends PqSwapPlan {
  readonly from: PortfolioToken
  readonly to: PortfolioToken
}

/** Swaps one coin of the account for another, inside the account. */
export function PqSwapSheet({
  view,
  state,
  portfolio,
  blocked,
  understood,
  setUnderstood,
  onClose,
}: PqTaskProps) {
  const t = usePqT()
  const common = useCommonT()
  const { chain, net, account } = view
  const [from, setFrom] = useChosenToken(view)
  const [to, setTo] = useState<PortfolioToken>()
  const [amount, setAmount] = useState('')
  const [slippageBps, setSlippageBps] = useState(100)
  const { raw, most, fault, missing } = usePqAmount(view, from, amount)
  const isSame = to?.address === from.address
  const flow = usePqFlow<Swap>(view, {
    plan: async (signal) => {
      if (!to) throw new Error('This form is not complete')
      const request = {
        fromToken: from.address,
        toToken: to.address,
        fromDecimals: from.decimals,
        toDecimals: to.decimals,
        amountRaw: raw,
        slippageBps,
      }
      return { ...(await planPqSwap({ account, keyring }, request, signal)), from, to }
    },
    goodUntilMs: ({ atMs }) => atMs + PQ_SWAP_QUOTE_TTL_MS,
    send: executePqSwapPlan,
  })
  const flip = () => {
    if (!to) return
    setFrom(to)
    setTo(from)
    setAmount('')
  }
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: common('act.swap'),
        text: t('swap.text'),
        button: t('swap.quote'),
        missing: blocked ?? (!to || isSame ? t('swap.choose') : missing),
        note: t('swap.once'),
        children: (
          <>
            <PayReceive
              pay={
                <AmountField
                  label={t('swap.pay')}
                  value={amount}
                  onChange={setAmount}
                  coin={<PqTokenField label={t('swap.pay')} view={view} value={from} onChange={setFrom} />}
                  balance={
                    most === undefined ? undefined : t('send.available', { amount: sumOf(most, from) })
                  }
                  onMax={most ? () => setAmount(amountText(most, from.decimals)) : undefined}
                  error={fault}
                />
              }
              receive={
                <div className="z-field">
                  <p className="z-label" aria-hidden="true">
                    {t('swap.get')}
                  </p>
                  <PqTokenField label={t('swap.get')} view={view} value={to} onChange={setTo} />
                </div>
              }
              onFlip={flip}
              flipLabel={t('swap.flip')}
            />
            {to && to.address !== 'native' && !isVerifiedToken(net, to.address) && (
              <Notice tone="wait" icon="warn">
                {t('pick.unverified', to)}
              </Notice>
            )}
            <SlippageChoice bps={slippageBps} onChange={setSlippageBps} />
          </>
        ),
      }}
      review={(swap) => {
        const summary = quoteSummary(tradeOf(swap, state.address), swap.quote, portfolio, {
          label: t('swap.get'),
        })
        return {
          ...summary,
          title: t('swap.review'),
          children: (
            <>
              {summary.children}
              <PqReviewNotes view={view} understood={understood} setUnderstood={setUnderstood} />
            </>
          ),
          facts: {
            ...summary.facts,
            [t('feeAbout')]: <Money>{coinSum(swap.gasEstimate, chain)}</Money>,
          },
          missing: understood ? undefined : t('missingUnderstand'),
          button: t('swap.button', { sum: paySum(swap.request.amountRaw, swap.from) }),
          doing: t('signing'),
        }
      }}
      done={(_, swap) => ({ title: t('swap.done', swap.to) })}
      receiptUrl={(hash) => `${chain.explorer}/tx/${hash}`}
    />
  )
}

/** The swap in the form in which every screen shows a route. */
function tradeOf({ request, quote, from, to, atMs }: Swap, address: string): QuotedTrade {
  const chains = { fromChainId: 'monad', toChainId: 'monad', fromAddress: address, toAddress: address }
  return { request: { ...request, ...chains }, quotes: [quote], pay: from, out: to, quotedAtMs: atMs }
}
