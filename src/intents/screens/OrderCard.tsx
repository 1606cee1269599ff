import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import type { Trouble } from '#app/ui/flow/flow.ts'
import { Reason } from '#app/ui/flow/Reason.tsx'
import type { MoonPhase } from '#app/ui/Moon.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { OutcomeView } from '#app/ui/OutcomeView.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import { type IntentsOrder, isDone, PAID_ELSEWHERE } from '#intents/core/intentsOrder.ts'
import type { DepositFee } from '#intents/depositFee.ts'
import { statusLine } from '#intents/statusLine.ts'
import { useIntentsT } from '#intents/texts.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { useIntentsScreenT } from './texts.ts'

export function OrderCard({
  order,
  problem,
  fee,
}: {
  order: IntentsOrder
  problem: Trouble | undefined
  /** For a deposit that waits for a press. */
  fee?: DepositFee | undefined
}) {
  const t = useIntentsScreenT()
  const { text, tone } = statusLine(order, useIntentsT())
  const { from, to, fromChain, toChain, depositTx, destinationTx } = order
  const recipient = order.recipient.replace(/^(.{8}).{5,}(.{6})$/, '$1…$2')
  return (
    <>
      <OutcomeView
        high
        phase={phaseOf(order)}
        title={`${formatAmount(Number(order.amount), 8)} ${from} → ≈\u00a0${formatAmount(Number(order.expected), 6)}\u00a0${to}`}
        text={t(order.confidential ? 'routeLineConfidential' : 'routeLine', {
          fromChain,
          toChain,
          recipient,
        })}
      />
      <div role="status">
        <Notice {...(tone ? { tone } : { icon: 'clock' })}>{text}</Notice>
      </div>
      {problem && (
        <WarningBox tone="bad">
          <Reason {...problem} />
        </WarningBox>
      )}
      {fee && <Facts facts={networkFeeFact(fee, fee.chainId, null)} />}
      {order.status === 'FAILED' && (
        <Rows>
          <CopyRow code label={t('depositAddress')} value={order.depositAddress} />
        </Rows>
      )}
      {depositTx && depositTx !== PAID_ELSEWHERE && !isDone(order) && (
        <Rows>
          <CopyRow code label={t('depositTx')} value={depositTx} />
        </Rows>
      )}
      {destinationTx && (
        <Rows>
          <CopyRow code label={t('deliveryTx')} value={destinationTx} />
        </Rows>
      )}
    </>
  )
}

function phaseOf(order: IntentsOrder): MoonPhase {
  if (isDone(order)) return order.status === 'SUCCESS' ? 'full' : 'new'
  return order.depositTx || order.status !== 'PENDING_DEPOSIT' ? 'half' : 'crescent'
}
