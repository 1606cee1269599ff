import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { CHAINS, type ChainDescriptor } from '#core/chains/chains.ts'
import { attempt } from '#lib/attempt.ts'

/** Solana with the person's own RPC settings. */
export function activeSolanaChain(): ChainDescriptor {
  const configured = attempt(() => effectiveNetworks(useSettingsStore.getState())) ?? []
  const chain = [...configured, ...CHAINS].find(({ id }) => id === 'solana')
  if (!chain) throw new Error('Solana is missing from the registry')
  return chain
}
