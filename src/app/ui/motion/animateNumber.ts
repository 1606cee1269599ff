import { loadMotion } from './loadMotion.ts'

const running = new WeakMap<Element, { kill: () => unknown }>()

/** Counts a figure from one value to another, the longer the further it goes. A later count takes over. */
export async function animateNumber(
  element: Element | null,
  from: number,
  to: number,
  format: (value: number) => string,
  duration = Math.min(1.1, 0.35 + (0.7 * Math.abs(to - from)) / Math.max(1, Math.abs(to))),
): Promise<void> {
  if (!element) return
  const motion = await loadMotion()
  running.get(element)?.kill()
  if (!motion) {
    element.textContent = format(to)
    return
  }
  const count = { value: from }
  const tween = motion.gsap.to(count, {
    value: to,
    duration,
    ease: 'power2.out',
    onUpdate: () => {
      element.textContent = format(count.value)
    },
    onComplete: () => {
      element.textContent = format(to)
    },
  })
  running.set(element, tween)
}
