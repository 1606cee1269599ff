import { useEffect, useState, type RefObject } from 'react'

import { holdKeyboardPlace } from './holdKeyboardPlace.ts'

const FOCUSABLE = [
  'a[href]',
  'button:not(:disabled)',
  'textarea:not(:disabled)',
  'select:not(:disabled)',
  'input:not(:disabled, [type=hidden])',
  'summary',
  '[tabindex]:not([tabindex="-1"])',
].join()
const TYPING =
  'textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file], [type=button], [type=submit])'

/** What had the focus when a surface came. */
const openers = new WeakMap<Element, Element | null>()

/** Also gives the focus back to where it came from. */
export function useFocusTrap(container: RefObject<HTMLElement | null>): void {
  // Read while drawing, before a field inside can take the focus by itself.
  const [before] = useState(() => document.activeElement)
  useEffect(() => {
    const surface = container.current
    if (!surface) return
    openers.set(surface, before)
    if (!surface.contains(document.activeElement)) {
      firstFocus(surface).focus({ preventScroll: true })
    }
    const press = (event: KeyboardEvent) => keepInside(surface, event)
    surface.addEventListener('keydown', press)
    // Its content may still be loading.
    let isEmpty = document.activeElement === surface
    const letGo = holdKeyboardPlace(surface, () => {
      isEmpty &&= document.activeElement === surface
      if (isEmpty) firstFocus(surface).focus({ preventScroll: true })
    })
    return () => {
      surface.removeEventListener('keydown', press)
      letGo()
      const now = document.activeElement
      const free = !now || now === document.body || surface.contains(now)
      if (free) giveBack(before)
    }
  }, [container, before])
}

/**
 * An opener may have gone with its own surface, such as a sheet that led to a panel: then to whatever had opened that
 * one. Where it can't take the focus any more, its surface does, or the page.
 */
function giveBack(to: Element | null | undefined): void {
  if (!(to instanceof HTMLElement) || to === document.body) return goOnAtPage()
  to.focus({ preventScroll: true })
  if (document.activeElement === to) return
  const surface = to.closest<HTMLElement>('[aria-modal=true]')
  if (surface?.isConnected) surface.focus({ preventScroll: true })
  else giveBack(surface && openers.get(surface))
}

/** After a panel that a link opened, or a page that has gone since. Else Tab would start where the panel was, at the end. */
function goOnAtPage(): void {
  const page = document.querySelector('main')
  if (!page || document.querySelector('[aria-modal=true]')) return
  page.tabIndex = -1
  page.focus({ preventScroll: true })
}

/** The field to write in, except on a phone: its keyboard would cover half of what was just opened. */
function firstFocus(surface: HTMLElement): HTMLElement {
  if (window.matchMedia?.('(pointer: coarse)').matches) return surface
  const reachable = focusable(surface)
  return (
    reachable.find((element) => element.matches(TYPING)) ??
    reachable.find((element) => !element.matches('.z-unseen')) ??
    surface
  )
}

function keepInside(surface: HTMLElement, event: KeyboardEvent): void {
  if (event.key !== 'Tab' || !(event.target instanceof Element)) return
  const nearest = event.target.closest('[aria-modal=true]')
  if (nearest && nearest !== surface && surface.contains(nearest)) return // a surface above keeps its own focus
  const now = document.activeElement ?? surface
  const reachable = focusable(surface)
  const ahead = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING
  // Also from a place between two controls, where the last step has left the keyboard.
  if (reachable.some((element) => now.compareDocumentPosition(element) & ahead)) return
  const next = reachable.at(event.shiftKey ? -1 : 0)
  if (!next) return
  event.preventDefault()
  next.focus()
}

function focusable(surface: HTMLElement): HTMLElement[] {
  return [...surface.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex !== -1 && (element.checkVisibility?.({ visibilityProperty: true }) ?? true),
  )
}
