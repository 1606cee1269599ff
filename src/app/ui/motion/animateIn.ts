/*
 * Lets elements appear: children one after another, one element with a pop, or a line that draws
 * itself. Each function waits for the motion library and then starts its tween without waiting for
 * the end. Without the library, the element stays as it is.
 */
import { loadMotion } from './loadMotion.ts'

/** The children of an element rise and fade in one after another. Many of them come no later than a few. */
export async function staggerIn(
  element: Element | null,
  { rise = 14, step = 0.035, delay = 0 } = {},
): Promise<void> {
  const children = [...(element?.children ?? [])]
  if (children.length === 0) return
  const motion = await loadMotion()
  // Four children start within 0.14 s at the default step. From 15 on, the limit of 0.5 s holds.
  motion?.gsap.fromTo(
    children,
    { y: rise, opacity: 0 },
    {
      y: 0,
      opacity: 1,
      duration: 0.5,
      delay,
      stagger: { amount: Math.min(0.5, children.length * step) },
      clearProps: 'transform,opacity',
    },
  )
}

export async function animatePopIn(element: Element | null): Promise<void> {
  if (!element) return
  const motion = await loadMotion()
  motion?.gsap
    .timeline()
    .fromTo(
      element,
      { scale: 0.86, opacity: 0 },
      { scale: 1, opacity: 1, duration: 0.45, ease: 'back.out(2.2)' },
    )
    .fromTo(element, { filter: 'brightness(1.6)' }, { filter: 'brightness(1)', duration: 0.6 }, 0.05)
}

export async function animateStrokeDraw(
  path: SVGGeometryElement | null,
  { duration = 0.6, delay = 0 } = {},
): Promise<void> {
  if (!path) return
  const motion = await loadMotion()
  const length = path.getTotalLength()
  // One dash as long as the path, shifted by its whole length, leaves nothing in sight. Moving the
  // shift to 0 draws the line.
  motion?.gsap.fromTo(
    path,
    { strokeDasharray: length, strokeDashoffset: length },
    { strokeDashoffset: 0, duration, delay, ease: 'power2.inOut' },
  )
}
