import { useEffect, useState, type RefObject } from 'react'

const FOCUSABLE = [
  'a[href]',
  'button:not(:disabled)',
  'textarea:not(:disabled)',
  'select:not(:disabled)',
  'input:not(:disabled, [type=hidden])',
  '[tabindex]:not([tabindex="-1"])',
].join()
const TYPING =
  'textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file], [type=button], [type=submit])'

/** Keeps the keyboard inside a modal surface, and gives the focus back to where it came from. */
export function useFocusTrap(container: RefObject<HTMLElement | null>): void {
  // Read while drawing, before a field inside can take the focus by itself.
  const [before] = useState(() => document.activeElement)
  useEffect(() => {
    const surface = container.current
    if (!surface) return
    if (!surface.contains(document.activeElement)) {
      firstFocus(surface).focus({ preventScroll: true })
    }
    const press = (event: KeyboardEvent) => keepInside(surface, event)
    surface.addEventListener('keydown', press)
    return () => {
      surface.removeEventListener('keydown', press)
      const now = document.activeElement
      const free = !now || now === document.body || surface.contains(now)
      if (free && before instanceof HTMLElement) before.focus({ preventScroll: true })
    }
  }, [container, before])
}

/** The field to write in, except on a phone: its keyboard would cover half of what was just opened. */
function firstFocus(surface: HTMLElement): HTMLElement {
  if (window.matchMedia?.('(pointer: coarse)').matches) return surface
  const reachable = focusable(surface)
  return reachable.find((element) => element.matches(TYPING)) ?? reachable[0] ?? surface
}

function keepInside(surface: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab' || !(event.target instanceof Element)) return
  const nearest = event.target.closest('[aria-modal=true]')
  if (nearest && nearest !== surface && surface.contains(nearest)) return // a surface above keeps its own focus
  const reachable = focusable(surface)
  const first = reachable[0]
  const last = reachable.at(-1)
  if (!first || !last) return
  const now = document.activeElement
  if (event.shiftKey && (now === first || now === surface || !surface.contains(now))) {
    event.preventDefault()
    last.focus()
  } else if (!event.shiftKey && now === last) {
    event.preventDefault()
    first.focus()
  }
}

function focusable(surface: HTMLElement): HTMLElement[] {
  return [...surface.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex !== -1 && (element.checkVisibility?.({ visibilityProperty: true }) ?? true),
  )
}
