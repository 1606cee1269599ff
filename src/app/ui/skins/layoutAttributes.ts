/*
 * Mirrors the layout setting onto the root element, where stylesheets can select on it. One hook
 * sets the data attributes of the main view and clears them on unmount; the other sets the text
 * scale and leaves it in place when its component goes. Both use layout effects, so a change lands
 * before the browser paints.
 */
import { useLayoutEffect } from 'react'

import { layoutDataAttributes, layoutSpecOf } from '#app/settings/core/layoutChoice.ts'
import type { LayoutSpec } from '#app/settings/core/layouts.ts'
import { useSettingsStore } from '#app/settings/settings.ts'

import { setOrRemove } from './setOrRemove.ts'

const KEYS = ['layout', 'shell', 'nav', 'density', 'holdings', 'homeView', 'actions', 'trade'] as const

/** Tells the page how the main view is arranged while that view is there, and gives the arrangement. */
export function useLayoutAttributes(): LayoutSpec {
  const layout = useSettingsStore((settings) => settings.layout)
  useLayoutEffect(() => {
    const values = layoutDataAttributes(layoutSpecOf(layout), layout.id)
    const { dataset } = document.documentElement
    for (const key of KEYS) setOrRemove(dataset, key, values[key])
    // Also runs before the effect repeats for another layout, so no key of the old one stays.
    return () => {
      for (const key of KEYS) delete dataset[key]
    }
  }, [layout])
  return layoutSpecOf(layout)
}

export function useTextScale(): void {
  const scale = useSettingsStore((settings) => layoutSpecOf(settings.layout).textScale)
  useLayoutEffect(() => {
    const page = document.documentElement
    if (scale === 1) {
      delete page.dataset['textScale']
      page.style.removeProperty('--text-scale')
    } else {
      page.dataset['textScale'] = String(scale)
      page.style.setProperty('--text-scale', String(scale))
    }
  }, [scale])
}
