import { useSettingsStore } from '#app/settings/settings.ts'
import { chainById } from '#core/chains/chains.ts'
import { coinNetwork } from '#core/chains/coinNetworks.ts'

/** What a network is called, also one that the person added; the id of one that is gone. */
export function chainLabel(id = ''): string {
  const own = () => useSettingsStore.getState().userNetworks.find((one) => one.id === id)
  return (chainById(id) ?? coinNetwork(id) ?? own())?.name ?? id
}
