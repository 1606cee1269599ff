import { useEffect, useRef, type ReactNode } from 'react'

import { isPageCovered, onSurfaces } from './useModalLock.ts'

/**
 * Doesn't shrink by itself while in sight, so that no button below slides under a finger. It gives the room back once
 * scrolled away or covered, or when the person presses something in it.
 */
export function SteadyBox({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => (box.current ? holdHeight(box.current) : undefined), [])
  return (
    <div ref={box} className="z-steady">
      {children}
    </div>
  )
}

/** How long after a press a change of the content still counts as its effect: settings are stored before they show. */
const AFTER_PRESS_MS = 1000

/** By anything but the surface it lies in. */
const isCovered = (box: HTMLElement) =>
  isPageCovered() && !Array.from(document.querySelectorAll('[aria-modal=true]')).at(-1)?.contains(box)

function holdHeight(box: HTMLElement): (() => void) | undefined {
  if (typeof ResizeObserver === 'undefined') return undefined
  let inSight = false
  let width = 0
  let afterPress: ReturnType<typeof setTimeout> | undefined
  const update = () => {
    // The same words take another height in another width.
    if (width !== box.offsetWidth) box.style.minHeight = ''
    width = box.offsetWidth
    const height = inSight && !afterPress && !isCovered(box) ? box.offsetHeight : 0
    box.style.minHeight = height > 0 ? `${height}px` : ''
    box.toggleAttribute('data-held', height > 0)
  }
  const press = () => {
    clearTimeout(afterPress)
    afterPress = setTimeout(() => {
      afterPress = undefined
      update()
    }, AFTER_PRESS_MS)
    update()
  }
  const sizes = new ResizeObserver(update)
  const sight = new IntersectionObserver((changes) => {
    inSight = changes.at(-1)?.isIntersecting ?? false
    update()
  })
  sizes.observe(box)
  sight.observe(box)
  box.addEventListener('click', press)
  const stopSurfaces = onSurfaces(update)
  return () => {
    clearTimeout(afterPress)
    sizes.disconnect()
    sight.disconnect()
    box.removeEventListener('click', press)
    stopSurfaces()
  }
}
