import { useSettingsStore } from '#app/settings/settings.ts'
import { keyring as pageKeyring } from '#keyring/client/keyring.ts'
import { type AgentOwner, agentSessionSigner, vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { agreedStatus } from '#orders/autopilot/session/autopilotStatus.ts'

/**
 * Nobody trades the vault's coins without a tap: autopilot is off, the session has run out, as it does after some weeks, or
 * its key can't pay for a trade.
 */
export async function isVaultIdle({
  account,
  keyring = pageKeyring,
}: Pick<AgentOwner, 'account'> & Partial<AgentOwner>): Promise<boolean> {
  // Another tab may have switched it off, or revoked the vault.
  await useSettingsStore.getState().loadAgent()
  if (!useSettingsStore.getState().agent.autopilot) return true
  const owner = { account, keyring }
  const [vault, { address }] = await Promise.all([vaultAddressOf(owner), agentSessionSigner(owner)])
  const { live, tankLow } = await agreedStatus(vault, address)
  return !live || tankLow
}
