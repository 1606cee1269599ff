import { useMemo } from 'react'

import { SendFlow } from '#send/steps/SendFlow.tsx'

import type { SheetProps } from '#simple/sheets/sheet.ts'

/** The three-step send, and the screens that take a payment over from it. */
export function SendSheet({
  bridge,
  groups,
  close,
  who,
  label,
  amount,
}: SheetProps & { who?: string; label?: string; amount?: string }) {
  const cash = useMemo(() => groups.cash.flatMap(({ rows }) => rows), [groups])
  return (
    <SendFlow
      cash={cash}
      cashUsd={groups.cashUsd}
      homeChainId={bridge.homeChainId}
      initialWho={who}
      initialLabel={label}
      initialAmount={amount}
      onReview={({ to, amount: sum, row }) =>
        close(() => (row ? bridge.openSendRow(row, to, sum) : bridge.propose({ tool: 'send', to })))
      }
      onOther={() => close(() => bridge.open('send'))}
    />
  )
}
