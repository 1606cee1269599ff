import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import type { FormPage } from '#app/ui/flow/FormView.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { type FlowWork, useFlow } from '#app/ui/flow/useFlow.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { Done } from '#lib/outcome.ts'
import type { JobDone } from '#lib/runJob.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { OpenPaymentsWarning } from '#send/chain/OpenPaymentsWarning.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'
import { useOpenPayments } from '#send/chain/useOpenPayments.ts'

import { useChainPartsT } from './texts.ts'

interface ChainSwapSheetProps<Plan>
  extends
    Pick<FlowWork<Plan, Done | JobDone>, 'plan' | 'act' | 'goodUntilMs'>,
    Pick<ChainSendAdapter<never>, 'network' | 'lookUp' | 'explorerUrl'> {
  accountId: string
  panel?: boolean
  form: Omit<FormPage, 'button'>
  /** What is given, as "5 ALGO", and the symbol of what is bought. */
  sides: (plan: Plan) => { sum: string; to: string }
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

function OneSwap<Plan>({ form, sides, explorerUrl, panel = false, ...swap }: ChainSwapSheetProps<Plan>) {
  const t = useChainPartsT()
  const sendT = useSendPanelsT()
  const queries = useQueryClient()
  const open = useOpenPayments(`${swap.network} ${swap.accountId}`, swap.lookUp)
  const [isAnother, setIsAnother] = useState(false)
  const flow = useFlow<Plan, Done | JobDone>({
    plan: async (signal) => {
      setIsAnother(false)
      await open.read()
      return swap.plan(signal)
    },
    goodUntilMs: (plan) => swap.goodUntilMs?.(plan),
    act: (plan, onProgress) => swap.act(plan, open.recording(sides(plan), onProgress)),
  })
  const { now } = flow
  const end = now.at === 'ended' ? now.ending.is : undefined
  const settle = useLatestCallback(() => {
    open.close(end === 'done')
    if (end === 'done' && now.at === 'ended') swap.onDone(now.plan)
    refreshMoney(queries)
  })
  useEffect(() => {
    if (end !== undefined && end !== 'unsure') settle()
  }, [end, settle])

  const review = (plan: Plan): ReviewPage => {
    const page = swap.review(plan)
    const agree = { text: sendT('open.ack'), checked: isAnother, onChange: setIsAnother }
    return {
      ...page,
      title: t('swap.review'),
      children: (
        <>
          <OpenPaymentsWarning payments={open.earlier} explorerUrl={explorerUrl} agree={agree} />
          {page.children}
        </>
      ),
      missing: open.earlier.length > 0 && !isAnother ? sendT('open.missingAck') : page.missing,
      button: t('swap.confirm', sides(plan)),
      doing: t('swap.working'),
    }
  }
  return (
    <ActionSheet
      panel={panel}
      flow={flow}
      onClose={swap.onClose}
      form={{
        ...form,
        button: t('swap.quote'),
        children: (
          <>
            <OpenPaymentsWarning payments={open.earlier} explorerUrl={explorerUrl} />
            {form.children}
          </>
        ),
      }}
      review={review}
      done={(_, plan) => ({
        title: t('swap.done', sides(plan)),
        others: (
          <BigButton variant="plain" onClick={swap.onAgain}>
            {t('swap.again')}
          </BigButton>
        ),
      })}
      receiptUrl={explorerUrl}
    />
  )
}
