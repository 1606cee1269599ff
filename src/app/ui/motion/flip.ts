// Something that is on two screens moves from its place on one to its place on the other.

import { type Motion, motionNow } from './loadMotion.ts'

type Layout = ReturnType<Motion['Flip']['getState']>

let recorded: { id: string; layout: Layout } | undefined

/** Remembers where the elements are. Call it before the screen changes. */
export function captureFlip(id: string, selector: string): void {
  const motion = motionNow()
  if (motion && document.querySelector(selector)) {
    recorded = { id, layout: motion.Flip.getState(selector) }
  }
}

/** Moves the elements from the remembered places to their own. What was remembered is used up in any case. */
export function playFlip(id: string, selector: string): void {
  const before = recorded
  recorded = undefined
  if (before?.id !== id) return
  const motion = motionNow()
  if (!motion || !document.querySelector(selector)) return
  motion.Flip.from(before.layout, {
    targets: selector,
    duration: 0.5,
    ease: 'power3.inOut',
    absolute: true,
    scale: true,
    onEnter: (elements) =>
      motion.gsap.fromTo(elements, { opacity: 0, y: 12 }, { opacity: 1, y: 0, duration: 0.35, delay: 0.08 }),
    onLeave: (elements) => motion.gsap.to(elements, { opacity: 0, duration: 0.2 }),
  })
}
