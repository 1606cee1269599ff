import { loadMotion } from './loadMotion.ts'

/** Counts a figure from one value to another, the longer the further it goes. Whatever moves its text later takes over. */
export async function animateNumber(
  element: Element | null,
  from: number,
  to: number,
  format: (value: number) => string,
  duration = Math.min(1.1, 0.35 + (0.7 * Math.abs(to - from)) / Math.max(1, Math.abs(to))),
): Promise<void> {
  if (!element) return
  const motion = await loadMotion()
  const show = (value: number) => {
    element.textContent = format(value)
  }
  if (!motion) return show(to)
  // At once: the screen has written the new value, which would be in sight until the first frame.
  show(from)
  const count = motion.gsap.to(element, {
    duration,
    ease: 'power2.out',
    overwrite: true,
    onUpdate: () => show(from + (to - from) * count.ratio),
    onComplete: () => show(to),
  })
}
