import { type RefObject, useLayoutEffect, useRef } from 'react'

/** For a `.z-pill--slides`: keeps its `i`, a patch of light, under the tab that a person is in. */
export function useTabLight(active: string): RefObject<HTMLElement | null> {
  const bar = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const light = bar.current?.querySelector<HTMLElement>(':scope > i')
    const tab = bar.current?.querySelector<HTMLElement>('[aria-current]')
    if (!light || !tab) return undefined
    // Also called before the first frame.
    const observer =
      typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(() => placeLight(light, tab))
    for (const one of bar.current?.querySelectorAll('button') ?? []) observer?.observe(one)
    return () => observer?.disconnect()
  }, [active])
  return bar
}

function placeLight(light: HTMLElement, tab: HTMLElement): void {
  // A wide window hides the bar, and what is hidden has no place.
  if (tab.offsetWidth === 0) return
  Object.assign(light.style, {
    transition: light.style.opacity === '1' ? '' : 'none',
    opacity: '1',
    transform: `translate(${tab.offsetLeft}px, ${tab.offsetTop}px)`,
    width: `${tab.offsetWidth}px`,
    height: `${tab.offsetHeight}px`,
  })
}
