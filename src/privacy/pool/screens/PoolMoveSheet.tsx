/*
 * Frames the sheets for sending, swapping and withdrawing, so that they differ in their extra
 * fields, their plan and their review facts alone. The caller owns the amount state and the flow
 * and passes both in; this component lays them out as form, review and result. A result nobody
 * could confirm gets its own text.
 */
import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import type { RunningFlow } from '#app/ui/flow/useFlow.ts'
import type { Done } from '#lib/outcome.ts'
import { PayingAccount } from '#send/PayingAccount.tsx'

import { PoolMark } from './PoolMark.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { poolWorth } from './poolWorth.ts'
import { shownAmount } from './shownAmount.ts'
import { useDzT } from './texts.ts'
import type { usePoolAmount } from './usePoolAmount.tsx'

/** Whatever is done with money that is in the pool already: its amount, then `children`, then what is reviewed. */
export function PoolMoveSheet<Plan>({
  move,
  network,
  owner,
  balances,
  sum: { token, amount, shown, missing, fields },
  flow,
  lacks,
  children,
  review,
  onClose,
}: Pick<PoolSheetProps, 'network' | 'owner' | 'balances' | 'onClose'> & {
  /**
   * The value completes the text keys for title, description, button, status and result, so a new
   * move needs a text under each of them.
   */
  move: 'send' | 'swap' | 'withdraw'
  sum: ReturnType<typeof usePoolAmount>
  flow: RunningFlow<Plan, Done>
  /** Why the form can't go on, beside its amount. */
  lacks: string | undefined
  children: ReactNode
  /**
   * Called twice each time the review is rendered, so it should do no more than build its parts
   * from the plan.
   */
  review: (plan: Plan) => Pick<ReviewPage, 'facts' | 'party' | 'children'>
}) {
  const t = useDzT()
  const common = useCommonT()
  const unsure = { text: t('dz.unsure') }
  // The form names one obstacle at a time: the amount's own first, then balances that have not
  // loaded, then what the caller lacks. In the review the caller's parts are spread in first and
  // its facts once more inside the new facts object. That puts the paying account on top; without
  // the second spread the caller's facts would be overwritten.
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t(`dz.tab.${move}`),
        text: t(`dz.desc.${move}`),
        button: common('act.review'),
        missing: missing ?? (balances ? lacks : t('dz.err.balance')),
        children: (
          <>
            {fields}
            {children}
          </>
        ),
      }}
      review={(plan) => ({
        title: t('dz.check'),
        lead: {
          mark: <PoolMark network={network} token={token} />,
          amount: shownAmount(amount, { ...token, symbol: '' }).trim(),
          symbol: token.symbol,
          note: poolWorth(amount, token, network),
        },
        ...review(plan),
        facts: {
          [common('common.from')]: (
            <PayingAccount account={owner.account} address={owner.account.evmAddress} />
          ),
          ...review(plan).facts,
        },
        button: t(`dz.btn.${move}`, { amount: shown }),
        doing: t(`dz.status.${move}`),
      })}
      done={() => ({
        title: t(`dz.done.${move}`, { amount: shown }),
        // There are no receipts: all that is known is that the service took it.
        text: move === 'swap' && t('dz.done.swapText'),
      })}
      unsure={() => unsure}
      pending={() => unsure}
    />
  )
}
