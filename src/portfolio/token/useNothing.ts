import { effectiveNetworks, isNetworkEnabled } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'

import { useTokenT } from './texts.ts'
import { useUnsearchedT } from './unsearchedTexts.ts'

interface Words<Text> {
  readonly title: string
  readonly text: Text
}

/**
 * Of a network that the person switched off nobody knows that nothing is held, so it is named instead, and no title
 * claims it.
 */
export function useNothing<Text extends string | undefined>(title: string, text: Text): Words<string | Text> {
  const t = useUnsearchedT()
  const token = useTokenT()
  const settings = useSettingsStore()
  const off = effectiveNetworks(settings).filter(
    (chain) => chain.defaultEnabled && !chain.testnet && !isNetworkEnabled(settings, chain),
  )
  const [first] = off
  if (!first) return { title, text }
  return {
    title: token('list.noneFound'),
    text: off.length === 1 ? t('off.one', { network: first.name }) : t('off.other', { count: off.length }),
  }
}
