import { useLayoutEffect, useRef } from 'react'

import { type BarProps, TabButton } from './TabButton.tsx'
import { useNavT } from './texts.ts'
import { useNavHeight } from './useNavHeight.ts'

/** Floats at the bottom of a phone. A patch of light slides under the tab that the person is in. */
export function PillBar({ tabs, ...bar }: BarProps) {
  const t = useNavT()
  const pill = useRef<HTMLElement>(null)
  const light = useRef<HTMLElement>(null)
  useNavHeight(pill)
  useLayoutEffect(() => {
    const place = () => placeLight(pill.current, light.current)
    place()
    // The window changes the bar, and so does another size of the text.
    const observer = typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(place)
    for (const tab of pill.current?.querySelectorAll('button') ?? []) observer?.observe(tab)
    return () => observer?.disconnect()
    // Words of another language are of another width.
  }, [bar.active, tabs.length, t])
  return (
    <div className="z-foot z-bottom">
      <nav ref={pill} className="z-pill z-pill--slides" aria-label={t('nav.main')}>
        <i ref={light} aria-hidden="true" />
        {tabs.map((tab) => (
          <TabButton key={tab} tab={tab} {...bar} />
        ))}
      </nav>
    </div>
  )
}

function placeLight(pill: HTMLElement | null, light: HTMLElement | null): void {
  const tab = pill?.querySelector<HTMLElement>('[aria-current]')
  // A wide window hides the bar, and what is hidden has no place.
  if (!light || !tab || tab.offsetWidth === 0) return
  Object.assign(light.style, {
    // It comes to its first place without a move.
    transition: light.style.opacity === '1' ? '' : 'none',
    opacity: '1',
    transform: `translate(${tab.offsetLeft}px, ${tab.offsetTop}px)`,
    width: `${tab.offsetWidth}px`,
    height: `${tab.offsetHeight}px`,
  })
}
