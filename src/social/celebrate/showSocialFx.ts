/*
 * Keeps one module-wide queue of cards and tells its listeners about each change. A change
 * replaces the array and never edits it, so `waitingFx` returns the same reference until something
 * has changed, as React needs of a store's snapshot.
 */
import { haptic } from '#app/ui/motion/haptic.ts'
import { listenTo } from '#lib/listenTo.ts'

export type FxTone = 'glisk' | 'light' | 'rank' | 'quest' | 'post'

export interface SocialFx {
  readonly id: number
  readonly title: string
  readonly sub?: string
  readonly tone: FxTone
}

const MOST = 4

let queue: readonly SocialFx[] = []
let lastId = 0
const listeners = new Set<() => void>()

/** Shows a short full-screen card while the social section is open, after those already waiting. */
export function showSocialFx(title: string, sub?: string, tone: FxTone = 'glisk'): void {
  // With four waiting, a fifth pushes out the oldest, even if that one is on screen.
  change([...queue, { id: ++lastId, title, ...(sub && { sub }), tone }].slice(-MOST))
  haptic(tone === 'rank' ? 'celebrate' : 'tick')
}

/** Oldest first. */
export const waitingFx = (): readonly SocialFx[] => queue

export function onFxChange(listener: () => void): () => void {
  return listenTo(listeners, listener)
}

export function endFx(id: number): void {
  // An id that is already gone wakes no listener.
  if (queue.some((card) => card.id === id)) change(queue.filter((card) => card.id !== id))
}

function change(next: readonly SocialFx[]): void {
  queue = next
  for (const listener of listeners) listener()
}
