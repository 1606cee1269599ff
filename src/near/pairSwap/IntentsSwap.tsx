import { useState } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { useTrackedOrders } from '#app/storage/useTrackedOrders.ts'
import { troubleOf } from '#app/ui/flow/endingOf.ts'
import type { Trouble } from '#app/ui/flow/flow.ts'
import { useQuote } from '#app/ui/flow/useQuote.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { type IntentsOrder, isUnderway } from '#intents/core/intentsOrder.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import { openOrder, reserveTrade } from '#intents/openOrder.ts'
import { NothingSent } from '#intents/screens/NothingSent.tsx'
import { useIntentsScreenT } from '#intents/screens/texts.ts'
import { Working } from '#intents/screens/Working.tsx'
import { UserError } from '#lib/UserError.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import type { IntentsSwapProps } from '#swap/panelArgs.ts'

import { IntentsReview } from './IntentsReview.tsx'
import { IntentsSwapOrder } from './IntentsSwapOrder.tsx'
import { type IntentsSwapPlan, planIntentsSwap } from './planIntentsSwap.ts'
import { useIntentsSwapT } from './texts.ts'

export function IntentsSwap({ prices, onBack, onClose, ...request }: IntentsSwapProps) {
  const t = useIntentsSwapT()
  const screenT = useIntentsScreenT()
  const { account, to } = request
  const ledger = intentsLedger(account, 'watched')
  const planned = useQuote('once', (_, signal) => planIntentsSwap(request, signal), {
    debounceMs: 0,
    // A refusal has a page of its own, which mustn't turn into the review under somebody's finger.
    frozen: true,
  })
  const { orders = [] } = useTrackedOrders(ledger)
  const [opened, setOpened] = useState<{ order: IntentsOrder; plan: IntentsSwapPlan }>()
  const [refusal, setRefusal] = useState<Trouble>()
  const reserving = useRun()
  const back = useBusyClose(onBack, reserving.busy)

  const confirm = async (plan: IntentsSwapPlan) => {
    try {
      const live = await reserveTrade(plan.trade, plan.quote)
      if (live.depositMemo) throw new UserError(t('err.memo'))
      const order = await openOrder(ledger, plan.trade, live)
      const { kind } = plan.trade.destination
      if (kind === 'evm' || kind === 'solana') addAcquiredToken(to)
      setOpened({ order, plan })
    } catch (error) {
      setRefusal(troubleOf(error, t('err.didntStart')))
    }
  }

  if (opened)
    return (
      <IntentsSwapOrder
        account={account}
        ledger={ledger}
        order={opened.order}
        payer={opened.plan.payer}
        mostFee={opened.plan.quote.depositFee?.most}
        onClose={onClose}
      />
    )
  const problem = planned.is === 'failed' ? troubleOf(planned.error, t('err.intentsPrice')) : refusal
  const plan = planned.quote
  return (
    <Panel label={t('review.title')} onClose={back}>
      <PanelBar
        small
        title={t('review.title')}
        onBack={back}
        backDisabled={reserving.busy}
        onClose={onClose}
        closeDisabled={reserving.busy}
      />
      {problem ? (
        <NothingSent {...problem} onBack={onBack} />
      ) : plan ? (
        <IntentsReview
          plan={plan}
          prices={prices}
          earlier={orders.find((order) => isUnderway(order, plan.trade))}
          busy={reserving.busy}
          onConfirm={() => void reserving.run(() => confirm(plan))}
          onBack={back}
        />
      ) : (
        <Working label={screenT('asking')} />
      )}
    </Panel>
  )
}
