import type { PointerEvent as ReactPointerEvent } from 'react'

import { prefersReducedMotion } from './motion/prefersReducedMotion.ts'

// A press on one of our buttons reaches both its own handler and the listener on the document.
const drawn = new WeakSet<Event>()

/** Pointer-down handler of a button: light spreads from the finger. */
export function addRipple(event: ReactPointerEvent<HTMLElement>): void {
  ripple(event.currentTarget, event.nativeEvent)
}

/** Also those that aren't made of our parts. */
export function installButtonRipples(): () => void {
  const press = (event: PointerEvent) => {
    const button = event.target instanceof Element ? event.target.closest<HTMLElement>('.btn') : null
    if (button) ripple(button, event)
  }
  document.addEventListener('pointerdown', press, { capture: true, passive: true })
  return () => document.removeEventListener('pointerdown', press, { capture: true })
}

function ripple(element: HTMLElement, event: PointerEvent): void {
  if (drawn.has(event) || element.hasAttribute('disabled') || prefersReducedMotion()) return
  drawn.add(event)
  const box = element.getBoundingClientRect()
  const side = 1.6 * Math.max(box.width, box.height)
  const light = document.createElement('span')
  light.className = 'z-ripple'
  light.ariaHidden = 'true'
  Object.assign(light.style, {
    width: `${side}px`,
    height: `${side}px`,
    left: `${event.clientX - box.left - side / 2}px`,
    top: `${event.clientY - box.top - side / 2}px`,
  })
  light.addEventListener('animationend', () => light.remove())
  element.append(light)
}
