import { useSettingsStore } from '#app/settings/settings.ts'
import { keyring as pageKeyring } from '#keyring/client/keyring.ts'
import { readWei } from '#orders/autopilot/monad.ts'
import { type AgentOwner, vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'

import { changeAgent } from './whenLanded.ts'

/** A restored wallet doesn't know of its vault, and the money in it would stay out of sight. */
export async function findAgentVault({
  account,
  keyring = pageKeyring,
}: Pick<AgentOwner, 'account'> & Partial<AgentOwner>): Promise<void> {
  if (useSettingsStore.getState().agent.vaultEnabled || !account.evmAddress) return
  const vault = await vaultAddressOf({ account, keyring })
  if ((await readWei(vault)) > 0n) await changeAgent(() => ({ vaultEnabled: true }))
}
