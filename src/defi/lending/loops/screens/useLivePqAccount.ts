import { useQuery } from '@tanstack/react-query'
import type { Address } from 'viem'

import { useSettingsStore } from '#app/settings/settings.ts'
import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { loadPqAccount } from '#pq/account/loadPqAccount.ts'

/** Nothing unless the person uses it and the network has its contracts. */
export function useLivePqAccount(account: WalletAccount): Address | undefined {
  const isOn = useSettingsStore((settings) => settings.pqAccountEnabled)
  const { data } = useQuery({
    queryKey: ['pq-account', 'monad', account.id],
    queryFn: () => loadPqAccount({ account, keyring }),
    enabled: isOn && account.kind === 'hd' && PQ_CONTRACTS !== undefined,
    staleTime: 30_000,
  })
  return isOn && data?.contractsLive ? data.address : undefined
}
