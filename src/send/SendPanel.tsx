import { useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { AssetPicker } from './assets/AssetPicker.tsx'
import { useAssetsT } from './assets/texts.ts'
import { SendForm } from './SendForm.tsx'
import type { Recipient } from './useSendForm.ts'

export interface SendPanelProps extends PanelProps<'send'> {
  /** Absent while it loads. */
  portfolio: Portfolio | undefined
}

export function SendPanel({
  account,
  portfolio,
  initial,
  initialTo = '',
  initialAmount,
  keepRaw,
  onClose,
}: SendPanelProps) {
  const t = useAssetsT()
  const networks = effectiveNetworks(useSettingsStore())
  const [picked, pick] = useState(initial && initial.ui > 0 ? initial : undefined)
  // Kept while the person changes the coin.
  const [recipient, setRecipient] = useState<Recipient>({ to: initialTo.trim() })
  const [amount, setAmount] = useState(initialAmount)
  const chain = picked && networks.find(({ id }) => id === picked.chainId)
  if (picked && chain) {
    return (
      <SendForm
        account={account}
        portfolio={portfolio}
        // The balance may have changed since the row was picked.
        row={portfolio?.rows.find((row) => isSameHolding(row, picked)) ?? picked}
        chain={chain}
        recipient={recipient}
        setRecipient={setRecipient}
        initialAmount={amount}
        keepRaw={picked === initial ? keepRaw : undefined}
        isComplete={picked === initial && recipient.to !== '' && Boolean(amount)}
        onOther={() => {
          setAmount(undefined)
          pick(undefined)
        }}
        onClose={onClose}
      />
    )
  }
  return (
    <Panel label={t('assets.title')} onClose={onClose}>
      <PanelBar title={t('assets.title')} onClose={onClose} />
      <AssetPicker account={account} portfolio={portfolio} onPick={pick} />
    </Panel>
  )
}

function isSameHolding(a: PortfolioRow, b: PortfolioRow): boolean {
  return a.chainId === b.chainId && a.token.address === b.token.address
}
