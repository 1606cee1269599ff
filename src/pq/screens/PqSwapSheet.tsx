import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { SlippageChoice } from '#app/ui/SlippageChoice.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { executePqSwapPlan, PQ_SWAP_QUOTE_TTL_MS, planPqSwap, type PqSwapPlan } from '#pq/swap/planPqSwap.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { type PqFee, pqPrefund } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'
import { askPrices, type TradePrices } from '#swap/review/askOutPrice.ts'
import { useExit } from '#swap/review/ExitBox.tsx'
import type { QuotedTrade } from '#swap/review/quotedTrade.ts'
import { gotAbout } from '#swap/review/quoteSummary.tsx'
import { askExit } from '#swap/routing/exitCheck.ts'

import { feeFacts } from './feeFacts.tsx'
import { swapOut } from './paidOut.ts'
import { PqReviewNotes } from './PqReviewNotes.tsx'
import { PqSwapSides } from './PqSwapSides.tsx'
import { pqSwapReview } from './pqSwapReview.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { useChosenToken } from './useChosenToken.ts'
import { usePqAmount } from './usePqAmount.ts'
import { usePqFlow } from './usePqFlow.ts'

interface Swap extends PqSwapPlan {
  readonly from: PortfolioToken
  readonly to: PortfolioToken
  readonly fee: PqFee
  readonly prices: TradePrices
  readonly exit: QuotedTrade['exit']
}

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
  const { chain, account } = view
  const [from, setFrom] = useChosenToken(view)
  const [to, setTo] = useState<PortfolioToken>()
  const [amount, setAmount] = useState('')
  const [slippageBps, setSlippageBps] = useState(100)
  const { raw, most, fault, missing } = usePqAmount(view, from, amount, 'swappable')
  const isSame = to?.address === from.address
  const exits = useExit()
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
      const [plan, prices] = await Promise.all([
        planPqSwap({ account, keyring }, request, signal),
        askPrices(from, to),
      ])
      const most = pqPrefund(plan.pin.callGas, plan.pin.maxFee, 'monad')
      const exit = askExit({ pay: from, amountRaw: raw, out: to, owner: state.address }, plan.quote)
      exits.follow(exit)
      return { ...plan, from, to, prices, fee: { about: plan.gasEstimate, most }, exit }
    },
    goodUntilMs: ({ atMs }) => atMs + PQ_SWAP_QUOTE_TTL_MS,
    send: async (plan, request) => {
      const whyNot = await exits.whyNot(plan.exit)
      return whyNot ? new Declined(whyNot) : executePqSwapPlan(plan, { ...request, paid: swapOut(plan) })
    },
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
        feeOn: blocked?.feeOn,
        missing: blocked?.why ?? (!to || isSame ? t('swap.choose') : missing),
        note: t('swap.once'),
        children: (
          <>
            <PqSwapSides
              view={view}
              pay={{
                token: from,
                onToken: setFrom,
                value: amount,
                onChange: setAmount,
                most,
                fault,
                note: from.address === 'native' ? t('send.maxNote') : undefined,
              }}
              to={to}
              onTo={setTo}
              onFlip={flip}
            />
            <SlippageChoice bps={slippageBps} onChange={setSlippageBps} />
          </>
        ),
      }}
      review={(swap) => ({
        ...pqSwapReview(tradeOf(swap, state.address), portfolio, {
          understood,
          notes: (
            <>
              {exits.box(swap.exit)}
              <PqReviewNotes
                view={view}
                fee={swap.fee}
                understood={understood}
                setUnderstood={setUnderstood}
              />
            </>
          ),
          facts: feeFacts(view, swap.fee),
        }),
        ...exits.refusal(swap.exit),
      })}
      done={(_, { quote, to }) => ({ title: t('swap.done', to), facts: gotAbout(quote, to) })}
      receiptUrl={(hash) => transactionPage(chain.id, hash)}
    />
  )
}

/** The swap in the form in which every screen shows a route. */
function tradeOf({ request, quote, from, to, prices, atMs }: Swap, address: string) {
  const chains = { fromChainId: 'monad', toChainId: 'monad', fromAddress: address, toAddress: address }
  return { request: { ...request, ...chains }, quote, pay: from, out: to, ...prices, quotedAtMs: atMs }
}
