/*
 * Watches a field with an IntersectionObserver and draws a button in the document body while the
 * field is out of sight; a press scrolls to the field and focuses it.
 */
import './write.css'

import { useEffect, useState, type RefObject } from 'react'
import { createPortal } from 'react-dom'

import { Icon } from '#app/ui/Icon.tsx'
import { prefersReducedMotion } from '#app/ui/motion/prefersReducedMotion.ts'

/** A round button above the foot of the page that leads to a field, from wherever it is out of sight. */
export function FloatingButton({ label, field }: { label: string; field: RefObject<HTMLElement | null> }) {
  // False until the observer first reports, so the button doesn't flash at the start. Without
  // IntersectionObserver it never shows.
  const [needed, setNeeded] = useState(false)
  useEffect(() => {
    if (!field.current || typeof IntersectionObserver === 'undefined') return undefined
    const observer = new IntersectionObserver((changes) =>
      setNeeded(changes.at(-1)?.isIntersecting === false),
    )
    observer.observe(field.current)
    return () => observer.disconnect()
  }, [field])
  const go = () => {
    field.current?.scrollIntoView({
      block: 'center',
      behavior: prefersReducedMotion() ? 'instant' : 'smooth',
    })
    // Without preventScroll, focusing would jump to the field and cut the smooth scroll short.
    field.current?.focus({ preventScroll: true })
  }
  if (!needed) return null
  return createPortal(
    <button className="z-fab" type="button" aria-label={label} title={label} onClick={go}>
      <Icon name="edit" />
    </button>,
    document.body,
  )
}
