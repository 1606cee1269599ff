import { useEffect, useState } from 'react'

import { listenTo } from '#lib/listenTo.ts'

import { useLatestCallback } from './useLatestCallback.ts'

interface Surface {
  depth: number
  close: (() => void) | undefined
  needsStep: boolean
  openedAt: number
}

/** Longer than a double tap. */
const DOUBLE_TAP_MS = 400

/** When a person last pressed anything over the page, and the time before. A busy page hears of a press only later. */
let pressedAt = 0
let pressedBefore = 0

/** On which surface, or none, the last click began that may become a double one. */
let clickedOn: Surface | undefined

const surfaces = new Set<Surface>()
const listeners = new Set<() => void>()
let deepest = 0
let overflowBefore = ''

/**
 * The page behind the calling view doesn't scroll. With `onClose`, Escape closes it while no other surface lies above
 * it. With `needsStep`, so does a step back in the everyday shell.
 */
export function useModalLock(onClose?: () => void, needsStep = false): void {
  // Counted while drawing: what lies inside another surface is drawn after it.
  const [depth] = useState(() => ++deepest)
  const close = useLatestCallback(() => onClose?.())
  const closable = onClose !== undefined
  useEffect(() => {
    const surface = { depth, close: closable ? close : undefined, needsStep, openedAt: performance.now() }
    add(surface)
    return () => remove(surface)
  }, [depth, close, closable, needsStep])
}

function add(surface: Surface): void {
  if (surfaces.size === 0) {
    overflowBefore = document.body.style.overflow
    document.body.style.overflow = 'hidden'
    window.addEventListener('keydown', escape)
    window.addEventListener('pointerdown', notePress, true)
    // Stays for good: a double click can also begin on a surface that it closes.
    window.addEventListener('click', keepToSurface, true)
  }
  surfaces.add(surface)
  tell()
}

function remove(surface: Surface): void {
  surfaces.delete(surface)
  tell()
  if (surfaces.size > 0) return
  document.body.style.overflow = overflowBefore
  window.removeEventListener('keydown', escape)
  window.removeEventListener('pointerdown', notePress, true)
}

function notePress({ timeStamp }: Event): void {
  pressedBefore = pressedAt
  pressedAt = timeStamp
}

/** The second half of a double click would press whatever the first has brought under the pointer. */
function keepToSurface(event: MouseEvent): void {
  if (event.detail === 1) clickedOn = highest()
  if (event.detail < 2 || clickedOn === highest()) return
  event.preventDefault()
  event.stopPropagation()
}

function tell(): void {
  for (const listener of listeners) listener()
}

export const isPageCovered = (): boolean => surfaces.size > 0

/** Whether the lowest surface leaves its step in the browser's history to the shell. */
export const isStepNeeded = (): boolean => byDepth()[0]?.needsStep ?? false

const byDepth = () => [...surfaces].sort((a, b) => a.depth - b.depth)
const highest = () => byDepth().at(-1)

export function onSurfaces(listener: () => void): () => void {
  return listenTo(listeners, listener)
}

function escape(event: KeyboardEvent): void {
  // While a word of Chinese, Japanese or Korean is being written, Escape belongs to the keyboard.
  if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return
  closeTopSurface()
}

export function closeTopSurface(): void {
  highest()?.close?.()
}

/**
 * For a press beside it. The second half of a double tap that has opened it, or made it smaller, closes nothing; a
 * pull, which is no real press, may.
 */
export function closePressedSurface({ isTrusted, timeStamp }: Pick<Event, 'isTrusted' | 'timeStamp'>): void {
  const top = highest()
  const isSecondHalf = top && timeStamp - Math.max(top.openedAt, pressedBefore) < DOUBLE_TAP_MS
  if (!(isTrusted && isSecondHalf)) top?.close?.()
}

/** For a step back: closes what lies above the lowest surface, and says whether anything does. */
export function closeUpperSurface(): boolean {
  if (surfaces.size < 2) return false
  closeTopSurface()
  return true
}
