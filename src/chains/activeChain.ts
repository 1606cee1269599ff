import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

/** A known network as it is asked now, with the person's own nodes in front. Throws for an unknown id. */
export function activeChain(id: string): ChainDescriptor {
  const chain = effectiveNetworks(useSettingsStore.getState()).find((one) => one.id === id)
  if (!chain) throw new Error(`Unknown network ${id}`)
  return chain
}
