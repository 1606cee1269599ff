import './talk.css'

import { useLayoutEffect, useRef, type ReactNode } from 'react'

/** Fills the window from where it begins: the head and the place to write stand still, a `Conversation` scrolls between. */
export function TalkPage({ children }: { children: ReactNode }) {
  const page = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = page.current
    if (!element) return undefined
    const measure = () => element.style.setProperty('--z-above', `${topOf(element)}px`)
    measure()
    const observer = new ResizeObserver(measure)
    const watch = () => {
      observer.disconnect()
      observer.observe(document.body)
      for (let above = element.previousElementSibling; above; above = above.previousElementSibling)
        observer.observe(above)
    }
    watch()
    // Such as a warning, which comes once somebody is looked up.
    const added = new MutationObserver(watch)
    if (element.parentElement) added.observe(element.parentElement, { childList: true })
    return () => {
      observer.disconnect()
      added.disconnect()
    }
  }, [])
  return (
    <div ref={page} className="z-talk-page">
      {children}
    </div>
  )
}

/** By offsets, which ignore scrolling and entrance animations. A sheet's own place depends on this height, so it ends there. */
function topOf(element: Element | null): number {
  if (!(element instanceof HTMLElement) || element.matches('.z-sheet')) return 0
  return element.offsetTop + topOf(element.offsetParent)
}
