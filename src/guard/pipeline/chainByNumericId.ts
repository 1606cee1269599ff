import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { CHAINS, type ChainDescriptor } from '#core/chains/chains.ts'

export function chainByNumericId(chainId: number | undefined): ChainDescriptor | undefined {
  if (chainId === undefined) return undefined
  return [...effectiveNetworks(useSettingsStore.getState()), ...CHAINS].find(
    (chain) => chain.chainId === chainId,
  )
}

/** From "eip155:8453". */
export function chainByCaip2(id: string): ChainDescriptor | undefined {
  const digits = /^eip155:(\d+)$/.exec(id)?.[1]
  return digits ? chainByNumericId(Number(digits)) : undefined
}
