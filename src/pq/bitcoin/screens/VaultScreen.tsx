import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { PqbtcPublicNetwork } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcSendRequest } from '#pq/bitcoin/PqbtcSendRequest.ts'

import { SpendSheet } from './SpendSheet.tsx'
import { useVault } from './useVault.ts'
import { useVaultSpend } from './useVaultSpend.ts'
import { VaultHome } from './VaultHome.tsx'

export interface VaultScreenProps {
  account: WalletAccount
  network: PqbtcPublicNetwork
  onNetwork: (network: PqbtcPublicNetwork) => void
  request: PqbtcSendRequest | undefined
  onClose: () => void
  onSpent: () => void
}

export function VaultScreen({ account, request, onSpent, ...props }: VaultScreenProps) {
  const vault = useVault(account, props.network)
  const spending = useVaultSpend(vault, request)
  const { at } = spending.flow.now
  if (at === 'writing' || at === 'quoting')
    return <VaultHome {...props} vault={vault} spending={spending} request={request} />
  return <SpendSheet vault={vault} spending={spending} onClose={at === 'ended' ? onSpent : props.onClose} />
}
