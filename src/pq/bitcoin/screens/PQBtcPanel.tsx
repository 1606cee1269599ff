import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { PQBTC_NETWORKS, type PqbtcPublicNetwork } from '#pq/bitcoin/chain/pqbtcNetworks.ts'

import { usePqbtcT } from './texts.ts'
import { VaultScreen } from './VaultScreen.tsx'

const isMainnetOpen = PQBTC_NETWORKS.some(({ id, enabled }) => id === 'mainnet' && enabled)

export function PQBtcPanel({ account, request, onClose }: PanelProps<'pqbtc'>) {
  const t = usePqbtcT()
  const title = usePanelName()('pqbtc')
  const [network, setNetwork] = useState<PqbtcPublicNetwork>(isMainnetOpen ? 'mainnet' : 'testnet4')
  /** Counts the payments made here: each begins with a fresh form. */
  const [round, setRound] = useState(0)
  if (account.kind !== 'hd')
    return (
      <Panel label={title} onClose={onClose}>
        <PanelBar title={title} onClose={onClose} />
        <Notice icon="key">{t('imported')}</Notice>
      </Panel>
    )
  return (
    <VaultScreen
      key={`${network} ${round}`}
      account={account}
      network={network}
      onNetwork={setNetwork}
      request={network === 'mainnet' ? request : undefined}
      onClose={onClose}
      onSpent={request ? onClose : () => setRound(round + 1)}
    />
  )
}
