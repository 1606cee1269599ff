import { useSettingsStore } from '#app/settings/settings.ts'
import { monad } from '#chains/evm/monad.ts'
import { keyring as pageKeyring } from '#keyring/client/keyring.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { type AgentOwner, vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { changeAgent } from './whenLanded.ts'

const FUNDS = ['MON', 'USDC', 'AUSD']

/** A restored wallet doesn't know of its vault, and the money in it would stay out of sight. */
export async function findAgentVault({
  account,
  keyring = pageKeyring,
}: Pick<AgentOwner, 'account'> & Partial<AgentOwner>): Promise<void> {
  if (useSettingsStore.getState().agent.vaultEnabled || !account.evmAddress) return
  const vault = await vaultAddressOf({ account, keyring })
  const coins = tokensForChain('monad').filter(({ symbol }) => FUNDS.includes(symbol))
  const held = await Promise.allSettled(coins.map(({ address }) => readTokenBalance(monad(), vault, address)))
  if (held.some((one) => one.status === 'fulfilled' && one.value > 0n))
    await changeAgent(() => ({ vaultEnabled: true }))
}
