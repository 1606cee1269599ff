import { joinSentences } from '#app/i18n/joinSentences.ts'
import { isTyped } from '#app/session/phraseOrigin.ts'
import { effectiveNetworks, isNetworkEnabled } from '#app/settings/networks.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useSettingsStore } from '#app/settings/settings.ts'

import type { HomeFacts } from '#portfolio/core/homeFacts.ts'

import { useTokenT } from './texts.ts'
import { useUnsearchedT } from './unsearchedTexts.ts'

interface Words<Text> {
  readonly title: string
  readonly text: Text
}

/**
 * Of a network that the person switched off, or that privacy mode leaves out, nobody knows that nothing is held. So it is
 * named instead, and no title claims it; nor where nobody could look for unlisted coins.
 */
export function useNothing<Text extends string | undefined>(
  title: string,
  text: Text,
  isUnsearched = false,
): Words<string | Text> {
  const t = useUnsearchedT()
  const token = useTokenT()
  const settings = useSettingsStore()
  const hasOtherChains = useWalletStore(({ account }) => account?.kind === 'hd')
  const off = effectiveNetworks(settings).filter(
    (chain) => chain.defaultEnabled && !chain.testnet && !isNetworkEnabled(settings, chain),
  )
  const [first] = off
  const noneFound = token('list.noneFound')
  if (!first && settings.privacyMode && hasOtherChains) return { title: noneFound, text: t('private') }
  if (!first) return { title: isUnsearched ? noneFound : title, text }
  return {
    title: noneFound,
    text: off.length === 1 ? t('off.one', { network: first.name }) : t('off.other', { count: off.length }),
  }
}

/**
 * The same for a home without any money. After a phrase was typed in, it may be another wallet than the one that was
 * meant. A further account says nothing about that: it is new.
 */
export function useEmptyHome(title: string, text: string, { isUnsearched }: HomeFacts): Words<string> {
  const t = useUnsearchedT()
  const hasTyped = useWalletStore(({ account, accounts }) => {
    const first = accounts.find(({ walletId }) => walletId === account?.walletId)
    return first?.id === account?.id && isTyped(account?.walletId)
  })
  return useNothing(title, joinSentences(text, hasTyped && t('expected')), isUnsearched)
}
