// The gesture presses what a finger would press: a panel's own "Close", the dark beside a sheet. So whatever keeps a
// surface open keeps it open here too.

import { prefersReducedMotion } from './motion/prefersReducedMotion.ts'

const SURFACES = '.panel, .modal-scrim'
const NEVER = [
  'input',
  'textarea',
  'select',
  'canvas',
  '[contenteditable=""]',
  '[contenteditable="true"]',
  '[role="slider"]',
  '[data-no-swipe-close]',
].join()
/** The finger starts near the upper edge, where nothing scrolls. */
const START_BAND = 140
const DEAD_ZONE = 14
/**
 * Pixels per millisecond, and pixels: a quick pull of 80 closes where a slow one needs at least
 * 110.
 */
const FLICK = { speed: 0.8, distance: 80 }
const SPEED_WINDOW_MS = 100
/** A "Close" further down closes something else. */
const BUTTON_BAND = 160
const CLOSE_TEXT = /^(?:close|关闭|閉じる|닫기)$/i
/**
 * Wider than the text, but not open-ended: “Close panel” fits, “Close picture” doesn't.
 */
const CLOSE_LABEL = /^(?:close(?: (?:guide|panel|sheet|window|menu|dialog))?|关闭|閉じる|닫기)$/i
const SETTLED_MS = 80

interface Swipe {
  surface: HTMLElement
  moving: HTMLElement
  x: number
  y: number
  down: number
  closing: boolean
  samples: { y: number; at: number }[]
  before: { transform: string; transition: string; willChange: string }
}

/** Called once at start-up. Returns the function that takes the gesture away again. */
export function installSwipeToClose(): () => void {
  let swipe: Swipe | undefined
  const start = (event: TouchEvent) => {
    swipe = event.touches.length === 1 ? beginSwipe(event) : undefined
  }
  const move = (event: TouchEvent) => {
    if (swipe && !follow(swipe, event)) swipe = undefined
  }
  const end = () => {
    if (swipe?.closing) finish(swipe)
    swipe = undefined
  }
  const cancel = () => {
    if (swipe?.closing) springBack(swipe)
    swipe = undefined
  }
  // Passive handlers don't hold up scrolling, and capture lets them hear a touch that an element
  // keeps from bubbling. Removal has to name the same capture flag.
  const how = { passive: true, capture: true }
  document.addEventListener('touchstart', start, how)
  document.addEventListener('touchmove', move, how)
  document.addEventListener('touchend', end, how)
  document.addEventListener('touchcancel', cancel, how)
  return () => {
    document.removeEventListener('touchstart', start, how)
    document.removeEventListener('touchmove', move, how)
    document.removeEventListener('touchend', end, how)
    document.removeEventListener('touchcancel', cancel, how)
  }
}

function beginSwipe(event: TouchEvent): Swipe | undefined {
  const finger = event.touches[0]
  const { target } = event
  if (!finger || !(target instanceof Element) || target.closest(NEVER)) return undefined
  const surface = target.closest<HTMLElement>(SURFACES)
  if (!surface || isLeaving(surface) || isScrolled(target, surface)) return undefined
  // The scrim is the surface, but the sheet inside it is what follows the finger.
  const child = surface.matches('.modal-scrim') ? surface.firstElementChild : null
  const moving = child instanceof HTMLElement ? child : surface
  // The band is measured from the visible top: a sheet that starts at 300 accepts a finger down to
  // 440.
  const top = Math.max(0, moving.getBoundingClientRect().top, surface.getBoundingClientRect().top)
  if (finger.clientY > top + START_BAND) return undefined
  const { transform, transition, willChange } = moving.style
  return {
    surface,
    moving,
    x: finger.clientX,
    y: finger.clientY,
    down: 0,
    closing: false,
    samples: [{ y: finger.clientY, at: event.timeStamp }],
    before: { transform, transition, willChange },
  }
}

/** False when the gesture is none any more. */
function follow(swipe: Swipe, event: TouchEvent): boolean {
  const finger = event.touches[0]
  if (!finger || event.touches.length !== 1) {
    if (swipe.closing) springBack(swipe)
    return false
  }
  const right = finger.clientX - swipe.x
  const down = finger.clientY - swipe.y
  if (!swipe.closing) {
    if (Math.hypot(right, down) < DEAD_ZONE) return true
    // A pull has to be steeper than 1.6 to 1: 50 to the side needs more than 80 down. An upward
    // one ends here too.
    if (down <= 1.6 * Math.abs(right)) return false
    swipe.closing = true
    Object.assign(swipe.moving.style, { transition: 'none', willChange: 'transform' })
    // A CSS animation overrides inline styles, so one on the sheet would hide the drag.
    if (swipe.moving !== swipe.surface) swipe.moving.style.animation = 'none'
  }
  swipe.down = Math.max(0, down)
  swipe.moving.style.transform = `translate3d(0, ${swipe.down}px, 0)`
  swipe.samples.push({ y: finger.clientY, at: event.timeStamp })
  // Old samples go, so the speed is that of the end of the pull, but two stay for speedOf to
  // compare.
  while (swipe.samples.length > 2 && event.timeStamp - (swipe.samples[0]?.at ?? 0) > SPEED_WINDOW_MS) {
    swipe.samples.shift()
  }
  return true
}

function finish(swipe: Swipe): void {
  const { surface, moving, down } = swipe
  // Three tenths of the height, held between 110 and 200: a height of 300 asks for 110, 500 for
  // 150 and 900 for 200.
  const far = Math.min(200, Math.max(110, 0.3 * (moving.offsetHeight || window.innerHeight)))
  const flicked = speedOf(swipe) >= FLICK.speed && down >= FLICK.distance
  // pressClose comes last because calling it already presses; a pull that is too short must not
  // get that far.
  if ((down < far && !flicked) || !pressClose(surface)) {
    springBack(swipe)
    return
  }
  // The press gets a moment to take effect. Then a surface that is still there and not leaving
  // goes back, while one on its way out slides 80 px further unless motion is reduced.
  setTimeout(() => {
    // A surface that is at work stays open.
    if (surface.isConnected && !isLeaving(surface)) springBack(swipe)
    else if (surface.isConnected && !prefersReducedMotion()) {
      moving.style.transition = 'transform 0.3s ease-in'
      moving.style.transform = `translate3d(0, ${down + 80}px, 0)`
    }
  }, SETTLED_MS)
}

function speedOf({ samples }: Swipe): number {
  const [first, last] = [samples[0], samples.at(-1)]
  // Pixels per millisecond; 0 when there is a single sample or no time passed between the two.
  return first && last && last.at > first.at ? (last.y - first.y) / (last.at - first.at) : 0
}

function pressClose(surface: HTMLElement): boolean {
  if (surface.matches('.modal-scrim')) {
    const type = surface.dataset['dismiss'] === 'pointerdown' ? 'pointerdown' : 'click'
    const Press = type === 'pointerdown' && 'PointerEvent' in window ? PointerEvent : MouseEvent
    // Dispatched on the scrim itself, so its handler sees target equal to currentTarget, as with a
    // press beside the sheet.
    surface.dispatchEvent(new Press(type, { bubbles: true, cancelable: true }))
    return true
  }
  const button = closeButtonOf(surface)
  button?.click()
  return button !== undefined
}

function closeButtonOf(surface: HTMLElement): HTMLElement | undefined {
  // Takes the first match in document order and skips buttons of a surface nested in this one.
  // Where there is a label, it decides alone and the text isn't looked at.
  const button = [...surface.querySelectorAll<HTMLElement>('button, [role="button"]')].find((one) => {
    if (one.closest(SURFACES) !== surface) return false
    const label = one.getAttribute('aria-label')?.trim()
    return label ? CLOSE_LABEL.test(label) : CLOSE_TEXT.test((one.textContent ?? '').trim())
  })
  if (!button || button.matches(':disabled, [aria-disabled="true"]')) return undefined
  const above = button.getBoundingClientRect().top - surface.getBoundingClientRect().top
  return above <= BUTTON_BAND ? button : undefined
}

function isLeaving(surface: HTMLElement): boolean {
  return (
    !surface.isConnected ||
    'panelLeaving' in document.documentElement.dataset ||
    surface.querySelector('.sm-sheet-leave') !== null
  )
}

function isScrolled(from: Element, surface: Element): boolean {
  // Climbs from the touched element and stops after the surface, whose own scroll position counts
  // too.
  for (let one: Element | null = from; one; one = one === surface ? null : one.parentElement) {
    if (one.scrollTop > 0) return true
  }
  return false
}

function springBack({ moving, down, before }: Swipe): void {
  const restore = () => void Object.assign(moving.style, before)
  if (down === 0 || prefersReducedMotion()) {
    restore()
    return
  }
  moving.style.transition = 'transform 0.22s cubic-bezier(0.2, 0.8, 0.2, 1)'
  moving.style.transform = before.transform || 'translate3d(0, 0, 0)'
  // 240 ms outlast the 0.22 s transition, so the old inline styles return only once it is over.
  setTimeout(restore, 240)
}
