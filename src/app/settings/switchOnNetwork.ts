import { effectiveNetworks, isNetworkEnabled } from './networks.ts'
import { useSettingsStore } from './settings.ts'

/** Money of one's own is about to arrive there, and nobody reads the balances of a network that is switched off. */
export function switchOnNetwork(chainId: string): void {
  const settings = useSettingsStore.getState()
  const chain = effectiveNetworks(settings).find(({ id }) => id === chainId)
  if (!chain || isNetworkEnabled(settings, chain)) return
  // A setting that can't be stored doesn't stop the money.
  settings.setChainEnabled(chainId, true).catch(() => undefined)
}
