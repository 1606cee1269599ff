import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

export function usePqOnMonad({ kind }: Pick<WalletAccount, 'kind'>, { id }: ChainDescriptor): boolean {
  const isOn = useSettingsStore((settings) => settings.pqAccountEnabled)
  return usePanels().has('pqsend') && PQ_CONTRACTS !== undefined && isOn && id === 'monad' && kind === 'hd'
}
