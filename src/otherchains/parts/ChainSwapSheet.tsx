import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import type { FormPage } from '#app/ui/flow/FormView.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import type { FlowWork } from '#app/ui/flow/useFlow.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { keepPayment, type NewPayment } from '#chains/payments.ts'
import type { Done, OnProgress } from '#lib/outcome.ts'
import type { JobDone } from '#lib/runJob.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { usePaymentFlow } from '#chains/repeat/usePaymentFlow.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { dealFacts } from '#swap/review/quoteSummary.tsx'

import { useChainPartsT } from './texts.ts'

interface ChainSwapSheetProps<Plan>
  extends
    Pick<FlowWork<Plan, Done | JobDone>, 'plan' | 'goodUntilMs'>,
    Pick<ChainSendAdapter<never>, 'network'> {
  accountId: string
  panel?: boolean
  form: Omit<FormPage, 'button'>
  /** What is given, as "5 ALGO", and the symbol of what is bought. */
  sides: (plan: Plan) => { sum: string; to: string }
  /** What is bought, where the outcome says how much of it came. */
  gets?: (plan: Plan) => { symbol: string; decimals: number }
  act: (plan: Plan, onProgress: OnProgress) => ReturnType<ChainSendAdapter<never>['execute']>
  gives: (plan: Plan) => Pick<NewPayment, 'coin' | 'amount'>
  review: (plan: Plan) => Omit<ReviewPage, 'title' | 'button' | 'doing'>
  /** Also runs when a lookup settles a swap that was unsure. */
  onDone: (plan: Plan) => void
  onAgain: () => void
  onClose: () => void
}

/** A swap inside one network. Like a payment there, it is written down before its broadcast and outlives a reload. */
export function ChainSwapSheet<Plan>({ onAgain, ...props }: ChainSwapSheetProps<Plan>) {
  const [round, setRound] = useState(0)
  const again = () => {
    onAgain()
    setRound(round + 1)
  }
  return <OneSwap key={round} {...props} onAgain={again} />
}

function OneSwap<Plan>({ form, sides, gives, panel = false, ...swap }: ChainSwapSheetProps<Plan>) {
  const t = useChainPartsT()
  const queries = useQueryClient()
  const { network, accountId } = swap
  const paymentOf = (plan: Plan): NewPayment => ({
    ...gives(plan),
    network,
    accountId,
    payer: accountId,
    to: '',
    use: 'swap',
    gets: { network, symbol: sides(plan).to, decimals: swap.gets?.(plan).decimals },
  })
  const flow = usePaymentFlow<Plan, Done | JobDone>({
    pays: paymentOf,
    plan: (signal) => swap.plan(signal),
    goodUntilMs: (plan) => swap.goodUntilMs?.(plan),
    act: (plan, onProgress) => keepPayment(paymentOf(plan), onProgress, (told) => swap.act(plan, told)),
  })
  const { now } = flow
  const end = now.at === 'ended' ? now.ending.is : undefined
  const settle = useLatestCallback(() => {
    if (end === 'done' && now.at === 'ended') swap.onDone(now.plan)
    refreshMoney(queries)
  })
  useEffect(() => {
    if (end !== undefined && end !== 'unsure') settle()
  }, [end, settle])

  const review = (plan: Plan): ReviewPage => ({
    ...swap.review(plan),
    title: t('swap.review'),
    button: t('swap.confirm', sides(plan)),
    doing: t('swap.working'),
  })
  return (
    <ActionSheet
      panel={panel}
      flow={flow}
      onClose={swap.onClose}
      form={{ ...form, button: t('swap.quote') }}
      review={review}
      done={(result, plan) => ({
        title: t('swap.done', sides(plan)),
        facts: swap.gets && 'deal' in result ? dealFacts(swap.gets(plan), result.deal) : {},
        others: (
          <BigButton variant="plain" onClick={swap.onAgain}>
            {t('swap.again')}
          </BigButton>
        ),
      })}
      receiptUrl={(hash) => transactionPage(network, hash)}
    />
  )
}
