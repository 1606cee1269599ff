import { motionFactor } from './motionFactor.ts'

/** The moon behind a figure swells once, as when money arrives. */
export function pulseOrb(orb: Element | null): void {
  const factor = motionFactor()
  if (!orb || factor === 0) return
  orb.animate(
    [{ scale: 1 }, { scale: 1.06, opacity: 1, filter: 'brightness(1.35)', offset: 0.35 }, { scale: 1 }],
    {
      duration: 1400 * factor,
      easing: 'cubic-bezier(0.3, 0, 0.2, 1)',
    },
  )
}
