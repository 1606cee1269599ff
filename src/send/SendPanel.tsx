import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { AssetPicker } from './assets/AssetPicker.tsx'
import { useAssetsT } from './assets/texts.ts'
import { refreshMoney } from './refreshMoney.ts'
import { SendForm } from './SendForm.tsx'
import type { Recipient } from './useSendForm.ts'

export interface SendPanelProps {
  account: WalletAccount
  /** Absent while it loads. */
  portfolio: Portfolio | undefined
  /** The holding to begin with. */
  initial: PortfolioRow | undefined
  initialTo: string | undefined
  /** With a holding and a recipient, the panel opens at the review. */
  initialAmount: string | undefined
  /** Who has nothing to send yet gets some first. */
  onReceive: () => void
  onClose: () => void
}

/** Sends one holding of the account to an address or a name on its network. */
export function SendPanel({
  account,
  portfolio,
  initial,
  initialTo = '',
  initialAmount,
  onReceive,
  onClose,
}: SendPanelProps) {
  const t = useAssetsT()
  const queries = useQueryClient()
  const networks = effectiveNetworks(useSettingsStore())
  const [picked, pick] = useState(initial && initial.ui > 0 ? initial : undefined)
  // Kept while the person changes the coin.
  const [recipient, setRecipient] = useState<Recipient>({ to: initialTo.trim() })
  // An amount of one coin means nothing in another.
  const [amount, setAmount] = useState(initialAmount)
  const chain = picked && networks.find(({ id }) => id === picked.chainId)
  const close = () => {
    refreshMoney(queries)
    onClose()
  }
  if (picked && chain) {
    return (
      <SendForm
        account={account}
        portfolio={portfolio}
        // What it was when it was picked may have changed since.
        row={portfolio?.rows.find((row) => isSameHolding(row, picked)) ?? picked}
        chain={chain}
        recipient={recipient}
        setRecipient={setRecipient}
        initialAmount={amount}
        isComplete={picked === initial && recipient.to !== '' && Boolean(amount)}
        onOther={() => {
          setAmount(undefined)
          pick(undefined)
        }}
        onClose={close}
      />
    )
  }
  return (
    <Panel label={t('assets.title')} onClose={close}>
      <PanelBar title={t('assets.title')} onClose={close} />
      <AssetPicker
        rows={portfolio?.rows ?? []}
        loading={portfolio === undefined}
        onPick={pick}
        onReceive={onReceive}
      />
    </Panel>
  )
}

function isSameHolding(a: PortfolioRow, b: PortfolioRow): boolean {
  return a.chainId === b.chainId && a.token.address === b.token.address
}
