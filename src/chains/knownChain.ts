import { useSettingsStore } from '#app/settings/settings.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'

/** The plain record of a built-in network, or of one that the person added. */
export const knownChain = (id: string): ChainDescriptor | undefined =>
  chainById(id) ?? useSettingsStore.getState().userNetworks.find((one) => one.id === id)
