/*
 * Gathers all that the vault screens need to know about one account's vault. Address, status,
 * stranded tanks and arming need are separate polled queries, with holdings from their own hook,
 * so a slow one doesn't hold up the rest.
 */
import { useQuery } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { sessionRotationOf, vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { armingNeed, LEAST_TO_ARM_WEI } from '#orders/autopilot/vault/armAgentVault.ts'
import { strandedGasTanks } from '#orders/autopilot/vault/gasTank.ts'
import { readAgentVaultStatus } from '#orders/autopilot/vault/readAgentVaultStatus.ts'

import { useVaultHoldings } from './useVaultHoldings.ts'

export type AgentVault = ReturnType<typeof useAgentVault>

/** Each part arrives by itself. `refreshMoney` reads them anew. */
export function useAgentVault(account: WalletAccount) {
  // Part of most keys below, so a new rotation starts a fresh query instead of showing the
  // previous session's cached answer.
  const rotation = useSettingsStore(({ agent }) => sessionRotationOf(account, agent))
  const owner = { account, keyring }
  const part = <Value>(name: string, queryFn: () => Promise<Value>) => ({
    queryKey: ['agent-vault', account.id, name],
    queryFn,
    refetchInterval: pollUnlessModal(60_000),
  })
  const address = useQuery(part('address', () => vaultAddressOf(owner)))
  const status = useQuery(part(`status ${rotation}`, () => readAgentVaultStatus(owner)))
  const stranded = useQuery(part(`stranded ${rotation}`, () => strandedGasTanks(owner)))
  const holdings = useVaultHoldings(account)
  // Asked only once the status says the vault isn't live; an unknown status doesn't count. Until
  // it answers, LEAST_TO_ARM_WEI is used.
  const need = useQuery({
    ...part(`need ${rotation}`, () => armingNeed(owner)),
    enabled: status.data?.live === false,
  })
  return {
    address: address.data,
    status: status.data,
    stranded: stranded.data ?? [],
    holdings,
    toArmWei: need.data ?? LEAST_TO_ARM_WEI,
    error: address.error ?? status.error,
  }
}
