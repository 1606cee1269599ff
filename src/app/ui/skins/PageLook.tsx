import { useLayoutEffect, useMemo } from 'react'

import { resolveSkin, type SkinLook } from '#app/settings/core/skinChoice.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'

import { applyPalette } from './applyPalette.ts'
import { useTextScale } from './layoutAttributes.ts'
import { setOrRemove } from './setOrRemove.ts'

// Most people have no scene, and a missing one is no reason to stop: the colours are there without it.
const SkinScene = lazyScreen<{ look: SkinLook }>(() =>
  import('#app/ui/scene/SkinScene.tsx').then(
    (file) => file.SkinScene,
    () => () => null,
  ),
)

/** Dresses the page in the chosen skin, behind whatever screen is shown. Mounted once, for as long as the page lives. */
export function PageLook() {
  const chain = useSettingsStore((settings) => settings.settlementChain)
  const skin = useSettingsStore((settings) => settings.skin)
  const look = useMemo(() => resolveSkin(skin), [skin])
  useTextScale()
  useLayoutEffect(() => applyPalette(chain, look.palette), [chain, look])
  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    setOrRemove(dataset, 'skinSurface', look.surface === 'glass' ? undefined : look.surface)
    setOrRemove(dataset, 'skinUi', look.whiteUi ? 'white' : undefined)
  }, [look])
  return hasLayers(look) && <SkinScene look={look} />
}

function hasLayers({ wallpaper, scene, custom, fx }: SkinLook): boolean {
  return wallpaper !== null || scene !== null || custom || fx !== 'none'
}
