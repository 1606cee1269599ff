import type { Motion } from './loadMotion.ts'

type Tween = ReturnType<Motion['gsap']['to']>

/** True when the tween ran to its end, false when a later one on the same element took over. */
export function tweenEnd(tween: Tween): Promise<boolean> {
  return new Promise((resolve) => {
    tween.eventCallback('onComplete', () => resolve(true)).eventCallback('onInterrupt', () => resolve(false))
  })
}
