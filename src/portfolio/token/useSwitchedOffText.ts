import { effectiveNetworks, isNetworkEnabled } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'

import { useUnsearchedT } from './unsearchedTexts.ts'

/** For a wallet that looks empty: names the networks that the person switched off and that may hold something. */
export function useSwitchedOffText(): string | undefined {
  const t = useUnsearchedT()
  const settings = useSettingsStore()
  const off = effectiveNetworks(settings).filter(
    (chain) => chain.defaultEnabled && !chain.testnet && !isNetworkEnabled(settings, chain),
  )
  const [first] = off
  if (!first) return undefined
  return off.length === 1 ? t('off.one', { network: first.name }) : t('off.other', { count: off.length })
}
