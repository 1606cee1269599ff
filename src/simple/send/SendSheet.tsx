import { useMemo } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Title } from '#app/ui/Title.tsx'
import { SendFlow } from '#send/steps/SendFlow.tsx'
import type { SheetProps } from '#simple/sheets/sheet.ts'
import { useSimpleT } from '#simple/texts.ts'

/** The three-step send, and the screens that take a payment over from it. */
export function SendSheet({
  bridge,
  groups,
  openSheet,
  close,
  who,
  label,
  amount,
}: SheetProps & { who?: string; label?: string; amount?: string }) {
  const t = useSimpleT()
  const cash = useMemo(() => groups.cash.flatMap(({ rows }) => rows), [groups])
  const { portfolio } = bridge
  if (portfolio?.rows.every(({ raw }) => raw === 0n)) {
    return (
      <>
        <Title text={t('send.none.body')}>{t('send.none.title')}</Title>
        <BigButton onClick={() => close(() => openSheet({ k: 'add' }))}>{t('empty.cta')}</BigButton>
      </>
    )
  }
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
