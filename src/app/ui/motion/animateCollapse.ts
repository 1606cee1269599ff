/*
 * Shrinks an element to no height while it fades, and waits for the tween's end. Without the
 * motion library, it resolves with the element unchanged.
 */
import { loadMotion } from './loadMotion.ts'
import { tweenEnd } from './tweenEnd.ts'

export async function animateCollapse(element: Element | null): Promise<void> {
  if (!element) return
  const motion = await loadMotion()
  if (!motion) return
  const collapse = motion.gsap.to(element, {
    height: 0,
    opacity: 0,
    marginBottom: 0,
    paddingTop: 0,
    paddingBottom: 0,
    duration: 0.34,
    ease: 'power2.inOut',
    overwrite: true,
  })
  await tweenEnd(collapse)
}
