import { loadMotion } from './loadMotion.ts'
import { tweenEnd } from './tweenEnd.ts'

/** Random signs turn into the text, from its start on. */
export async function scrambleTo(
  element: Element | null,
  text: string,
  { duration = 0.9, chars = '01234567890$.,' } = {},
): Promise<void> {
  if (!element) return
  const motion = await loadMotion()
  if (!motion) {
    element.textContent = text
    return
  }
  motion.gsap.to(element, {
    duration,
    ease: 'none',
    overwrite: true,
    scrambleText: { text, chars, speed: 0.6, revealDelay: 0.15 },
  })
}

const SHADES = '░▒▓'

/** Hides a figure behind shades, or lets it develop out of them. Resolves when it is over. */
export async function scrambleReveal(
  element: Element | null,
  hidden: boolean,
  text: string,
  mask = '░▒▓░▒▓▒░',
): Promise<void> {
  if (!element) return
  const target = hidden ? mask : text
  const motion = await loadMotion()
  if (motion) {
    const develop = motion.gsap.to(element, {
      duration: 0.55,
      overwrite: true,
      scrambleText: { text: target, chars: SHADES, speed: 0.6, revealDelay: 0.1 },
    })
    if (!(await tweenEnd(develop))) return
  }
  element.textContent = target
  element.classList.toggle('sm-ghost', hidden)
}
