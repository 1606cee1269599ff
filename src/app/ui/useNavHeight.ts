import { type RefObject, useEffect } from 'react'

/** Tells the page as `--nav-h` how much of the window a bar at the bottom takes. */
export function useNavHeight(bar: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = bar.current
    if (!element) return undefined
    const { style } = document.documentElement
    const measure = () => {
      const { height, top } = element.getBoundingClientRect()
      const taken = height > 0 ? Math.max(0, Math.round(window.innerHeight - top)) : 0
      style.setProperty('--nav-h', `${taken}px`)
    }
    const observer = typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(measure)
    observer?.observe(element)
    window.addEventListener('resize', measure)
    return () => {
      observer?.disconnect()
      window.removeEventListener('resize', measure)
      style.removeProperty('--nav-h')
    }
  }, [bar])
}
