import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useNearBalance } from '#portfolio/near/useNearBalance.ts'

import { NearSendPanel } from './NearSendPanel.tsx'
import { useNearSendT } from './texts.ts'

/** For a payment that begins with its recipient rather than with a holding. */
export function NearSendOverlay({ account, onClose, initialTo, initialAmount }: PanelProps<'nearsend'>) {
  const t = useNearSendT()
  const { amount = 0, raw } = useNearBalance(account) ?? {}
  return (
    <NearSendPanel
      account={account}
      max={amount}
      maxRaw={raw}
      note={raw === undefined ? t('send.unread') : undefined}
      initialTo={initialTo}
      initialAmount={initialAmount}
      onClose={onClose}
    />
  )
}
