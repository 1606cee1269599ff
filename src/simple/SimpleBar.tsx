import { useLayoutEffect, useRef } from 'react'

import { layoutSpecOf } from '#app/settings/core/layoutChoice.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Icon } from '#app/ui/Icon.tsx'

import { SIMPLE_TABS, TAB_ICONS, type SimpleTab } from './tabs.ts'
import { useSimpleT } from './texts.ts'

/** Floats over the foot of the page, or lies along its edge. */
export function SimpleBar({ tab, onGo }: { tab: SimpleTab; onGo: (tab: SimpleTab) => void }) {
  const t = useSimpleT()
  const dock = useSettingsStore((settings) => layoutSpecOf(settings.layout).nav === 'dock')
  const bar = useMovingLight(tab)
  return (
    <div className={`simple-bar ${dock ? 'simple-bar--dock' : 'z-foot'}`}>
      <nav ref={bar} className={dock ? 'z-dock' : 'z-pill'} aria-label={t('nav.main')}>
        {!dock && <i className="simple-light" aria-hidden="true" />}
        {SIMPLE_TABS.map((id) => (
          <button
            key={id}
            type="button"
            aria-current={id === tab ? 'page' : undefined}
            onClick={() => onGo(id)}
          >
            <Icon name={TAB_ICONS[id]} />
            {t(`nav.${id}`)}
          </button>
        ))}
      </nav>
    </div>
  )
}

/** The light under the tab that a person is in. It is there at once, and later glides. */
function useMovingLight(tab: SimpleTab) {
  const bar = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const light = bar.current?.querySelector<HTMLElement>('.simple-light')
    const button = bar.current?.querySelector<HTMLElement>('[aria-current]')
    if (!light || !button) return undefined
    const place = () => {
      light.style.translate = `${button.offsetLeft}px`
      light.style.width = `${button.offsetWidth}px`
    }
    place()
    const first = requestAnimationFrame(() => light.classList.add('is-placed'))
    // Another language or text size changes the widths.
    const watch = new ResizeObserver(place)
    watch.observe(button)
    return () => {
      cancelAnimationFrame(first)
      watch.disconnect()
    }
  }, [tab])
  return bar
}
